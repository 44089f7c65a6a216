import type { Locator, Page } from "playwright-core";
import type { EditorAction } from "#gui/reducers/store.ts";
import { drawingId } from "#runtime/testing/build.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { type App, type StartOptions, startApp } from "./driver.ts";

// What the editor's page offers to scripts.
declare global {
  const AppStateStore: { getState(): any; dispatch(action: EditorAction): void };
  const AddonHooks: { blockly: any; blocklyWorkspace: any; editor: any };
  const vm: VirtualMachine;
}

export const EDITOR = "pq-editor://./editor";
export const SIZE = { width: 1280, height: 800 };

/** Starts the application and waits until its editor shows a project. */
export async function openEditor(options?: StartOptions): Promise<{ app: App; page: Page }> {
  const app = await startApp(options);
  const page = await app.window(EDITOR);
  await page.setViewportSize(SIZE);
  await projectShown(page);
  await spritesInPlace(page);
  await app.browser.contexts()[0].addInitScript(chooseColumns);
  await page.evaluate(chooseColumns);
  return { app, page };
}

/**
 * Tests work with the parts of the editor in columns, where none can lie over another. Those about its windows choose
 * these by themselves, and a restart keeps what they chose.
 */
function chooseColumns(): void {
  localStorage["pq:customUI"] ??= "false";
  if (localStorage["pq:customUI"] === "true" || !("AppStateStore" in window)) return;
  AppStateStore.dispatch({ type: "pq/SET_CUSTOM_UI", customUI: false } as never);
}

export async function projectShown(page: Page): Promise<void> {
  await page.waitForFunction(
    () =>
      "AppStateStore" in window &&
      AppStateStore.getState().zorbelGui.projectState.loadingState === "SHOWING_WITHOUT_ID" &&
      vm.runtime.targets.length > 1,
  );
}

/** The tiles of sprites move up once the add-on is there that folds away what is above them. */
export const spritesInPlace = (page: Page): Promise<void> =>
  page.locator(".za-sprite-properties-info-btn").waitFor({ state: "attached" });

/** Loads a project made with `buildProject`. */
export function loadProject(page: Page, project: object): Promise<void> {
  return page.evaluate(
    ([text, id]) => {
      // A drawing that is there; any other would be looked for on the network.
      const { assetId } = vm.runtime.targets[0].getCurrentCostume()!;
      return vm.loadProject(text.replaceAll(id, assetId));
    },
    [JSON.stringify(project), drawingId],
  );
}

/** Where an element is pressed, in the page. */
export async function middle(element: Locator): Promise<[number, number]> {
  const { x, y, width, height } = (await element.boundingBox())!;
  return [x + width / 2, y + height / 2];
}

export async function drag(page: Page, from: [x: number, y: number], to: [x: number, y: number]): Promise<void> {
  await page.mouse.move(...from);
  await page.mouse.down();
  await page.mouse.move(...to, { steps: 5 });
  await page.mouse.up();
}
