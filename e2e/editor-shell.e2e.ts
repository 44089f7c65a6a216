import fs from "node:fs";
import path from "node:path";
import { expect, it } from "vitest";
import { newFolder } from "./driver.ts";
import { projectShown } from "./editor.ts";
import { app, dispatch, openFile, page, restart } from "./shared.ts";

const spriteNames = () => page.evaluate(() => vm.runtime.targets.map((target) => target.getName()));
const openRestorePoints = () => dispatch({ type: "zorbel-gui/modals/OPEN_MODAL", modal: "restorePointModal" });
const restorePoint = () => page.locator('[class^="restore-point-modal_restore-point_"]').first();

it("brings unsaved work back after the application was killed", async () => {
  await page.evaluate(() => localStorage.setItem("pq:restore-point-interval", "50"));
  await page.reload();
  await projectShown(page);
  await dispatch({ type: "projectTitle/SET_PROJECT_TITLE", title: "Birds" });
  await page.evaluate(() => vm.renameSprite(vm.runtime.targets[1].id, "Robin"));
  await openRestorePoints();
  await restorePoint().waitFor();
  app.process.kill("SIGKILL");

  await restart();
  expect(await spriteNames()).not.toContain("Robin");
  await openRestorePoints();
  await restorePoint().click();
  await page.waitForFunction(() => AppStateStore.getState().zorbelGui.projectChanged);
  expect(await spriteNames()).toEqual(["Stage", "Robin"]);
  expect(await page.title()).toBe("Birds");
  expect(await page.evaluate(() => vm.assets.length)).toBe(4);
});

it("keeps project and title when the language changes, and mirrors the page", async () => {
  await dispatch({ type: "projectTitle/SET_PROJECT_TITLE", title: "Birds" });
  const stageLeft = async () => (await page.locator("canvas").first().boundingBox())!.x;
  const before = await stageLeft();
  await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "ar" });
  await page.locator('[dir="rtl"]').first().waitFor();
  expect(await stageLeft()).toBeLessThan(before);
  expect(await page.title()).toBe("Birds");
  expect(await spriteNames()).toEqual(["Stage", "Pip"]);
});

it("shows why a damaged file did not load, and opens the default project", async () => {
  const file = path.join(newFolder(), "Damaged.zb3");
  fs.writeFileSync(file, Buffer.from("PK\u0003\u0004 cut off"));
  await openFile(file);
  expect(await page.getByRole("dialog").locator("textarea").inputValue()).toContain("Stack:");
  expect(await page.evaluate(() => AppStateStore.getState().zorbelGui.pq.fileHandle)).toBeNull();
  expect(await page.title()).toBe("Project");
});

it("survives an error while drawing: the work is in a restore point, and the page loads again", async () => {
  await page.evaluate(() => vm.renameSprite(vm.runtime.targets[1].id, "Robin"));
  await dispatch({ type: "zorbel-gui/alerts/SHOW_ALERT", alertId: "cloudInfo" });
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
  await openRestorePoints();
  await restorePoint().click();
  await page.waitForFunction(() => AppStateStore.getState().zorbelGui.projectChanged);
  expect(await spriteNames()).toContain("Robin");
});
