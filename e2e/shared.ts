import type { Locator, Page } from "playwright-core";
import { afterAll, beforeEach } from "vitest";
import type { EditorHost } from "#bridge/types.ts";
import type { EditorAction } from "#gui/reducers/store.ts";
import { type App, startProcess } from "./driver.ts";
import { EDITOR, openEditor, projectShown, SIZE, spritesInPlace } from "./editor.ts";

declare const pqHost: EditorHost;

/** The application that the tests of a file share, and its editor, which is a fresh one for each test. */
export let app: App;
export let page: Page;

/** The one that the next test goes on with. One that a test has failed in is left behind. */
let shared: App | undefined;

beforeEach(async ({ onTestFailed }) => {
  onTestFailed(() => {
    shared = undefined;
  });
  if (shared && shared === app && !app.hasEnded && !page.isClosed()) return renew();
  await app?.stop();
  ({ app, page } = await openEditor());
  shared = app;
});
afterAll(() => app?.stop());

/** Ends the application and starts it again with the same data folder, as a user does. */
export async function restart(env?: Record<string, string>): Promise<void> {
  await app.stop();
  ({ app, page } = await openEditor({ dataFolder: app.dataFolder, env }));
  shared = app;
}

/** Opens a project file in a window of its own, as the file manager does. From then on `page` is that window. */
export async function openFile(file: string): Promise<void> {
  const count = app.windows(EDITOR).length + 1;
  startProcess({ dataFolder: app.dataFolder, args: [file] });
  page = await app.window(EDITOR, { count });
  await page.setViewportSize(SIZE);
  await projectShown(page);
}

/** Leaves the window as it is in a new application, in a third of the time that such a one takes. */
async function renew(): Promise<void> {
  await Promise.all(app.pages().map((other) => other !== page && other.close()));
  const address = page.url();
  await page.evaluate(async () => {
    // The next page is not to open its file again.
    await pqHost.openedFile(null);
    // Takes all listeners away, those too that would object to leaving with unsaved work.
    document.open();
  });
  await page.goto("about:blank");
  const session = await page.context().newCDPSession(page);
  await session.send("Storage.clearDataForOrigin", { origin: new URL(address).origin, storageTypes: "all" });
  await session.detach();
  await page.emulateMedia({ colorScheme: null });
  await page.setViewportSize(SIZE);
  await page.mouse.up();
  await page.mouse.move(0, 0);
  app.dialogs.length = 0;
  app.confirmWith = true;
  await page.goto(address);
  await projectShown(page);
  await spritesInPlace(page);
}

/** Elements by their style module and their class in it: `part("menu-bar_file-group")`. */
export const part = (name: string): Locator => page.locator(`[class^="${name}_"], [class*=" ${name}_"]`);

/** What stands for a sprite in the sprite pane. */
export const spriteTile = (name: string): Locator => part("sprite-selector_sprite").filter({ hasText: name });

/** Whether there is work that is not saved. */
export const isChanged = (): Promise<boolean> => page.evaluate(() => AppStateStore.getState().zorbelGui.projectChanged);

export const dispatch = (action: EditorAction): Promise<void> =>
  page.evaluate((sent) => AppStateStore.dispatch(sent as EditorAction), action as object);

/** Opens a menu of the bar by its title and, unless it is open already, clicks one of its entries. */
export async function chooseInMenuBar(menu: string, entry: string): Promise<void> {
  const title = part("menu-bar_menu-bar-item").filter({ hasText: menu }).first();
  const item = title.getByText(entry, { exact: true });
  if (!(await item.isVisible())) await title.click({ position: { x: 20, y: 20 } });
  await item.click();
}

/** Shows name, place and looks of the selected sprite, which are folded away at first. */
export const openSpriteProperties = (): Promise<void> => page.getByTitle("Open properties panel").click();
