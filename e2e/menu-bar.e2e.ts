/*
 * Goes through the File and Settings menus as a user would: saving, opening, failing and
 * conflicting saves, default projects, stored settings, and looks that last. Sprite names serve as
 * the mark of a version, since renaming the second target changes the project and can be read back
 * after loading. The page's store tells whether a project counts as changed, and the files on the
 * disk tell what was really written. Openings and saves take time, so tests wait for a visible
 * text or a state before they go on.
 */
import fs from "node:fs";
import path from "node:path";
import { expect, test } from "vitest";
import { newFolder } from "./driver.ts";
import { app, chooseInMenuBar as choose, isChanged, openFile, page, restart } from "./shared.ts";

const spriteName = () => page.evaluate(() => vm.runtime.targets[1].getName());
const rename = (name: string) => page.evaluate((newName) => vm.renameSprite(vm.runtime.targets[1].id, newName), name);
const saved = () => page.getByText("Saved to your computer.");

test("a project is saved to a file, opened again, and saved over it without a question", async () => {
  const file = path.join(newFolder(), "My Game.zb3");
  await rename("Robin");
  await choose("File", "Save as...");
  await app.saveTo(file);
  await saved().filter({ hasText: "My Game.zb3" }).waitFor();
  expect(await page.title()).toBe("My Game");
  expect(await isChanged()).toBe(false);

  await rename("Wren");
  await page.getByText("Save as My Game.zb3").waitFor();
  // What stands in a field belongs to the project, also before the field is left.
  const title = page.getByPlaceholder("Project title here");
  // No Enter and no click elsewhere: the field still has the focus when Ctrl+S is pressed, and the
  // title must be saved nevertheless.
  await title.fill("Birds");
  await page.keyboard.press("Control+s");
  await page.waitForFunction(() => !AppStateStore.getState().zorbelGui.projectChanged);
  expect(await page.title()).toBe("Birds");

  await choose("File", "New");
  await expect.poll(spriteName).toBe("Pip");
  await app.openFrom(page, file, () => choose("File", "Load from your computer"));
  // "Wren" and not "Robin" shows that the second save went into the same file.
  await expect.poll(spriteName).toBe("Wren");
});

test("work done while the project is being saved still counts as unsaved", async () => {
  await rename("Robin");
  // The change comes when the project is packed and not yet written.
  await page.evaluate(() => {
    // Bound before it is replaced, so that the wrapper reaches the real method and not itself.
    const pack = vm.saveProjectZb3.bind(vm);
    const packAndChange = async (...wanted: Parameters<typeof pack>) => {
      const packed = await pack(...wanted);
      vm.renameSprite(vm.runtime.targets[1].id, "Wren");
      return packed;
    };
    Object.assign(vm, { saveProjectZb3: packAndChange });
  });
  await choose("File", "Save as...");
  await app.saveTo(path.join(newFolder(), "Game.zb3"));
  await saved().waitFor();
  // The file holds "Robin" while the project already says "Wren", so a finished save must not mark
  // it as unchanged.
  expect(await isChanged()).toBe(true);
});

test("a file that somebody else has changed is replaced only when the user says so", async () => {
  const folder = newFolder();
  const [file, other] = ["Game.zb3", "Mine.zb3"].map((name) => path.join(folder, name)) as [string, string];
  await choose("File", "Save as...");
  await app.saveTo(file);
  await saved().waitFor();
  // openFile makes `page` stand for the new window, so the old one is kept here for the saves that
  // compete with it.
  const first = page;
  await openFile(file);
  const save = async (window: typeof page, name: string) => {
    await window.evaluate((newName) => vm.renameSprite(vm.runtime.targets[1].id, newName), name);
    await window.keyboard.press("Control+s");
  };
  // Waits for both signs, as the alert about a running save can outlast the change of the flag.
  const isSaved = (window: typeof page) =>
    window.waitForFunction(() => {
      const { alerts, projectChanged } = AppStateStore.getState().zorbelGui;
      return !projectChanged && !alerts.alertsList.some(({ alertId }: { alertId: string }) => alertId === "saving");
    });
  // Twice, because a window's own earlier write must not be taken for a change by somebody else.
  for (const name of ["Wren", "Finch"]) {
    await save(page, name);
    await isSaved(page);
  }
  const theirs = fs.readFileSync(file);

  await save(first, "Robin");
  expect(await app.answer("Save as another file")).toContain("Game.zb3");
  await app.saveTo(other);
  await isSaved(first);
  expect(fs.readFileSync(file).equals(theirs)).toBe(true);
  // The first window now belongs to the other file, so it saves there without a question.
  await save(first, "Rook");
  await isSaved(first);

  // Changes the file behind the back of the second window. It now equals the other file, which
  // makes it easy to see below whether it was replaced: equal after "Cancel", different after
  // "Replace".
  fs.copyFileSync(other, file);
  await save(page, "Dove");
  await app.answer("Cancel");
  await page.getByText("Saving project…").waitFor({ state: "detached" });
  expect(await isChanged()).toBe(true);
  expect(fs.readFileSync(file).equals(fs.readFileSync(other))).toBe(true);
  await save(page, "Swift");
  await app.answer("Replace");
  await isSaved(page);
  expect(fs.readFileSync(file).equals(fs.readFileSync(other))).toBe(false);
});

test("a save that fails keeps the old file and offers a download; only a finished download counts", async () => {
  const folder = newFolder();
  await choose("File", "Save as...");
  await app.saveTo(path.join(folder, "Game.zb3"));
  await saved().waitFor();
  const before = fs.readFileSync(path.join(folder, "Game.zb3"));

  await rename("Robin");
  // Moves the folder away, so the remembered path leads nowhere and the save fails.
  fs.renameSync(folder, `${folder}-away`);
  await page.keyboard.press("Control+s");
  const alert = page
    .getByRole("alert")
    .filter({ hasText: "Project could not save. Its folder is not there any more." });
  await alert.waitFor();
  expect(fs.readFileSync(path.join(`${folder}-away`, "Game.zb3")).equals(before)).toBe(true);
  // The failed save has left the project unsaved, so closing has to ask.
  await page.close({ runBeforeUnload: true });
  await app.answer("Stay");

  await alert.getByRole("button", { name: "Download" }).click();
  // Offering the download is not enough: when the user cancels it, the work still counts as
  // unsaved.
  await app.saveTo(null);
  await page.getByText("Saving project…").waitFor({ state: "detached" });
  expect(await isChanged()).toBe(true);

  await choose("File", "Save to separate file...");
  await app.saveTo(path.join(newFolder(), "Rescued.zb3"));
  await saved().waitFor();
  expect(await isChanged()).toBe(false);
});

test("new projects begin as the default project, until the first one is restored", async () => {
  await rename("Robin");
  await choose("Settings", "Set as default project");
  await expect.poll(() => app.dialogs).toEqual([expect.stringContaining("has been set as the default project")]);
  await rename("Wren");
  await choose("File", "New");
  // The default is the project as it was when it was set, so the later "Wren" does not show.
  await expect.poll(spriteName).toBe("Robin");
  await choose("Settings", "Restore to original default project");
  await choose("File", "New");
  await expect.poll(spriteName).toBe("Pip");
});

test("settings stored in a project are in force in the window that opens it", async () => {
  await page.getByText("Advanced", { exact: true }).click();
  const dialog = page.getByRole("dialog");
  await dialog.getByText("60 FPS").click();
  await dialog.getByText("Infinite Clones").click();
  const width = dialog.locator('input[type="number"]').first();
  await width.fill("640");
  await width.press("Enter");
  // An emptied field is no size.
  await width.fill("");
  await width.press("Enter");
  expect(await width.inputValue()).toBe("640");
  await dialog.getByText("Store settings in project").click();
  await page.keyboard.press("Escape");
  const file = path.join(newFolder(), "Wide.zb3");
  await choose("File", "Save as...");
  await app.saveTo(file);
  await saved().waitFor();

  await openFile(file);
  const { framerate, runtimeOptions } = await page.evaluate(() => {
    const { pq } = AppStateStore.getState().zorbelGui;
    return { framerate: pq.framerate, runtimeOptions: String(pq.runtimeOptions.maxClones) };
  });
  expect([framerate, runtimeOptions]).toEqual([60, "Infinity"]);
  // Only the width was changed; the height stays at 360.
  expect(await page.evaluate(() => AppStateStore.getState().zorbelGui.customStageSize)).toEqual({
    width: 640,
    height: 360,
  });
});

test("language and look are chosen in the Settings menu and last", async () => {
  await choose("Settings", "Switch To Dark Mode");
  await choose("Settings", "Accent");
  await page.getByText("Purple", { exact: true }).click();
  // The list opens at the language in force.
  await choose("Settings", "Language");
  // Compares the entry with the box of its list, because an entry that is scrolled out of view
  // would still be found by its text.
  const isInView = await page.getByText("English", { exact: true }).evaluate((entry) => {
    const { top, bottom } = entry.closest("ul")!.getBoundingClientRect();
    const box = entry.getBoundingClientRect();
    return box.top >= top && box.bottom <= bottom;
  });
  expect(isInView).toBe(true);
  await page.getByText("العربية", { exact: true }).click();
  await page.locator('[dir="rtl"]').first().waitFor();

  await restart();
  const { locale, accent, gui } = await page.evaluate(() => {
    const { locales, zorbelGui } = AppStateStore.getState();
    return { locale: locales.locale, ...zorbelGui.theme.theme };
  });
  expect([locale, accent, gui]).toEqual(["ar", "purple", "dark"]);
  // Choosing the last setting must not leave a menu open after the restart.
  expect(await page.locator('[class^="menu_menu-item"]').count()).toBe(0);
});

test("a moving picture behind the scripts is there again after a restart", async () => {
  // The last byte is cut off here and added once at the very end, so that the frame can stand
  // twice in one picture.
  const frame = Buffer.from("21f90400050000002c00000000010001000002024401003b", "hex").subarray(0, -1);
  const header = Buffer.from("474946383961010001008001000000ffffff", "hex");
  const picture = Buffer.concat([header, frame, frame, Buffer.from([0x3b])]);
  await choose("Settings", "Kelvra Settings");
  await page
    .getByRole("dialog")
    .locator('input[type="file"]')
    .setInputFiles({ name: "moving.gif", mimeType: "image/gif", buffer: picture });
  await page.waitForFunction(() => AppStateStore.getState().zorbelGui.pq.editorBackground.image);

  await restart();
  const bytes = await page.evaluate(async () => {
    const { image } = AppStateStore.getState().zorbelGui.pq.editorBackground;
    // Spread into a plain array of numbers to leave the page, and made a buffer again outside.
    return [...new Uint8Array(await (await fetch(image)).arrayBuffer())];
  });
  // Equal byte for byte, so the picture was stored as it came, with both frames, and not drawn
  // anew.
  expect(Buffer.from(bytes).equals(picture)).toBe(true);
});
