import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import type { Page } from "playwright-core";
import { afterEach, expect, it } from "vitest";
import { type App, exitOf, type StartOptions, startApp } from "./driver.ts";

// What the editor's page offers to scripts: its store and its runtime.
declare const AppStateStore: { getState(): any; dispatch(action: object): void };
declare const vm: any;

let app: App;
afterEach(() => app.stop());

async function openEditor(options?: StartOptions): Promise<Page> {
  app = await startApp(options);
  const page = await app.window("pq-editor://./editor");
  await projectShown(page);
  return page;
}

const projectShown = (page: Page) =>
  page.waitForFunction(
    () =>
      "AppStateStore" in window &&
      AppStateStore.getState().zorbelGui.projectState.loadingState === "SHOWING_WITHOUT_ID" &&
      vm.runtime.targets.length > 1,
  );
const dispatch = (page: Page, action: object) => page.evaluate((sent) => AppStateStore.dispatch(sent), action);
const spriteNames = (page: Page) => page.evaluate(() => vm.runtime.targets.map((target: any) => target.getName()));
const openRestorePoints = (page: Page) =>
  dispatch(page, { type: "zorbel-gui/modals/OPEN_MODAL", modal: "restorePointModal" });
const restorePoint = (page: Page) => page.locator('[class^="restore-point-modal_restore-point_"]').first();

it("brings unsaved work back after the application was killed", async () => {
  let page = await openEditor();
  await page.evaluate(() => localStorage.setItem("pq:restore-point-interval", "50"));
  await page.reload();
  await projectShown(page);
  await dispatch(page, { type: "projectTitle/SET_PROJECT_TITLE", title: "Birds" });
  await page.evaluate(() => vm.renameSprite(vm.runtime.targets[1].id, "Robin"));
  await openRestorePoints(page);
  await restorePoint(page).waitFor();
  app.process.kill("SIGKILL");
  await exitOf(app.process);
  await app.browser.close().catch(() => {});

  page = await openEditor({ dataFolder: app.dataFolder });
  expect(await spriteNames(page)).not.toContain("Robin");
  await openRestorePoints(page);
  await restorePoint(page).click();
  await page.waitForFunction(() => AppStateStore.getState().zorbelGui.projectChanged);
  expect(await spriteNames(page)).toEqual(["Stage", "Robin"]);
  expect(await page.title()).toBe("Birds");
  expect(await page.evaluate(() => vm.assets.length)).toBe(4);
});

it("keeps project and title when the language changes, and mirrors the page", async () => {
  const page = await openEditor();
  await dispatch(page, { type: "projectTitle/SET_PROJECT_TITLE", title: "Birds" });
  const stageLeft = async () => (await page.locator("canvas").first().boundingBox())!.x;
  const before = await stageLeft();
  await dispatch(page, { type: "zorbel-gui/locales/SELECT_LOCALE", locale: "ar" });
  await page.locator('[dir="rtl"]').first().waitFor();
  expect(await stageLeft()).toBeLessThan(before);
  expect(await page.title()).toBe("Birds");
  expect(await spriteNames(page)).toEqual(["Stage", "Pip"]);
});

it("shows why a damaged file did not load, and opens the default project", async () => {
  const file = path.join(fs.mkdtempSync(path.join(os.tmpdir(), "kelvra-damaged-")), "Damaged.zb3");
  fs.writeFileSync(file, Buffer.from("PK\u0003\u0004 cut off"));
  const page = await openEditor({ args: [file] });
  expect(await page.getByRole("dialog").locator("textarea").inputValue()).toContain("Stack:");
  expect(await page.evaluate(() => AppStateStore.getState().zorbelGui.pq.fileHandle)).toBeNull();
  expect(await page.title()).toBe("Project");
});

it("survives an error while drawing: the work is in a restore point, and the page loads again", async () => {
  const page = await openEditor();
  await page.evaluate(() => vm.renameSprite(vm.runtime.targets[1].id, "Robin"));
  await dispatch(page, { type: "zorbel-gui/alerts/SHOW_ALERT", alertId: "cloudInfo" });
  await page.evaluate(() => {
    // No component can draw this.
    AppStateStore.getState().zorbelGui.alerts.alertsList[0].content = { broken: true };
    AppStateStore.dispatch({ type: "zorbel-gui/alerts/SHOW_ALERT", alertId: "importingAsset" });
  });
  await page.getByRole("button", { name: "Reload" }).waitFor();
  await expect.poll(() => app.dialogs).toContain("Data has been saved to restore point");
  await page.getByRole("button", { name: "Reload" }).click();
  await page.getByRole("button", { name: "Reload" }).waitFor({ state: "detached" });
  await projectShown(page);
  await openRestorePoints(page);
  await restorePoint(page).click();
  await page.waitForFunction(() => AppStateStore.getState().zorbelGui.projectChanged);
  expect(await spriteNames(page)).toContain("Robin");
});
