/*
 * Drives the packager window that the editor opens for its current project. The first test follows
 * an unsaved project into the preview, the packaged file and the settings that later windows find
 * again. The second hands over things that are no project, by drop, address and file field, and
 * reads the dialog that names the trouble. The third drags text between two fields. Each test gets
 * its window from `openPackager`, and one that opens several has to count them.
 */
import fs from "node:fs";
import path from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { buildProject, get, set } from "#runtime/testing/build.ts";
import { newFolder, until } from "./driver.ts";
import { loadProject } from "./editor.ts";
import { app, chooseInMenuBar, page } from "./shared.ts";

const PACKAGER = "pq-packager://./";

/** The packager's window with the open project, once its options show. */
async function openPackager(count = 1): Promise<Page> {
  // `count` is the number of packager windows once this one is there, so a second call in the same
  // test passes 2 and a third 3.
  await chooseInMenuBar("File", "Package project");
  const packager = await app.window(PACKAGER, { count });
  await packager.getByRole("button", { name: "Package", exact: true }).waitFor();
  return packager;
}

test("the open project is previewed and packaged with its unsaved changes", async () => {
  const scripts = [[["event_whenflagclicked"], set("x", 7), ["looks_say", { MESSAGE: get("x") }]]] as any;
  await loadProject(page, buildProject({ Ant: { scripts } }));
  const packager = await openPackager();
  // The field leaves the digits to who types them.
  await packager.getByLabel("Framerate").fill("305");
  // From "305", Home goes to the front, two Deletes leave "5", and the 2 makes it "25". A field
  // that corrected its value or moved the caret in between would end up with something else.
  for (const key of ["Home", "Delete", "Delete", "2"]) await packager.keyboard.press(key);

  await packager.getByRole("button", { name: "Preview", exact: true }).click();
  // The list is empty until the window has opened, so its first entry is asked for again and
  // again.
  const preview = await until("the preview", () => app.windows("pq-preview://./")[0]);
  await preview.getByTitle("Click to start").click();
  await expect
    .poll(() =>
      preview.evaluate(() => vm.runtime.getSpriteTargetByName("Ant")!.lookupVariableByNameAndType("x", "")?.value),
    )
    .toBe("7");
  // Whatever the project is, it reaches neither the packager nor what that keeps.
  expect(await preview.evaluate(() => [window.opener, location.hostname, "pqHost" in window])).toEqual([
    null,
    "pq-preview.localhost",
    false,
  ]);
  // The value typed above, so the preview runs with the options as they stand in the packager.
  expect(await preview.evaluate(() => vm.runtime.frameLoop.framerate)).toBe(25);
  await preview.reload();
  await preview.getByTitle("Click to start").waitFor();

  await packager.getByRole("button", { name: "Package", exact: true }).click();
  const file = path.join(newFolder(), "game.html");
  await app.saveTo(file);
  await until("the package", () => fs.existsSync(file));
  // The size has one digit before the point, so a package of 10 MB or more would not match.
  const download = packager.getByRole("link", { name: /^Download .*\.html \(\d\.\d\dMB\)$/ });
  await download.waitFor();
  // It is not what the options say any more.
  await packager.getByLabel("Turbo Mode").check();
  await download.waitFor({ state: "detached" });

  // The settings belong to the project, and another window finds them.
  const again = await openPackager(2);
  // 25 is what the first window was given. The other project below shows 30, so this is no
  // default.
  expect(await again.getByLabel("Framerate").inputValue()).toBe("25");
  // Neither of the two has a file yet.
  await loadProject(page, buildProject({ Bee: {} }));
  const other = await openPackager(3);
  expect(await other.getByLabel("Framerate").inputValue()).toBe("30");
});

test("wrong addresses and files are named, and a dropped picture is no project", async () => {
  const packager = await openPackager();
  const drop = (name: string) =>
    packager.getByText("Select Project").evaluate((heading, fileName) => {
      // A drop from outside the browser is imitated with an event of our own. It bubbles, so that
      // it reaches whichever element around the heading listens.
      const dataTransfer = new DataTransfer();
      dataTransfer.items.add(new File(["{}"], fileName));
      heading.dispatchEvent(new DragEvent("drop", { bubbles: true, cancelable: true, dataTransfer }));
    }, name);
  await drop("picture.png");
  await packager.getByLabel("Other URL").check();
  await packager.getByPlaceholder("https://...").fill("my project");
  await packager.keyboard.press("Enter");
  const dialog = packager.getByRole("dialog");
  await dialog.getByText("Invalid URL").waitFor();
  await packager.keyboard.press("Escape");
  await dialog.waitFor({ state: "detached" });
  // The same content as the picture had, "{}". Just the name differs, and this time the file is
  // taken and then refused for what is in it.
  await drop("game.zb3");
  await dialog.getByText("Unknown project type").waitFor();

  // The second time the file has been saved anew.
  const file = path.join(newFolder(), "game.zb3");
  for (const text of ["{}", "{ }"]) {
    // The dialog of the round before has to be gone, or the wait at the end would find its old
    // message and prove nothing.
    await packager.keyboard.press("Escape");
    await dialog.waitFor({ state: "detached" });
    fs.writeFileSync(file, text);
    await app.openFrom(packager, file, () => packager.getByLabel("File").last().click());
    await dialog.getByText("Unknown project type").waitFor();
  }
});

test("text can be dragged from one field to another", async () => {
  const packager = await openPackager();
  // A point on the first word of the title. The double click selects that word, and the drag has
  // to start on the selection to take it along, so both use the same point.
  const text = { x: 20, y: 15 };
  const title = packager.getByLabel("Page title");
  await title.dblclick({ position: text });
  const other = packager.getByLabel("Loading screen text");
  await title.dragTo(other, { sourcePosition: text });
  await expect.poll(() => other.inputValue()).toBe("Project");
});
