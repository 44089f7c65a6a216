/*
 * Drives the addon settings window and the editor page of the running application, and checks what
 * passes between them. Addons come in through a folder picker or an archive; their settings then
 * reach the editor over a broadcast channel and through localStorage under "pq:addons". The first
 * two tests work through the settings window, while the next two write that entry themselves and
 * reload the page, because they are about what holds from the start on. The last one reads a
 * computed style of the page as it stands.
 */
import fs from "node:fs";
import path from "node:path";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { packArchive } from "#runtime/serialise/pack.ts";
import { newFolder } from "./driver.ts";
import { projectShown } from "./editor.ts";
import { app, page } from "./shared.ts";

/**
 * The numbers matter to the tests: "watts" accepts 1 to 100 and starts at 40, and "place" is tied
 * to "watts" being 5. The first test therefore enters 5 before it clicks "Wall".
 */
const lamp = {
  name: "Lamp",
  description: "Glows at night",
  dynamicDisable: true,
  settings: [
    { id: "watts", name: "Power", type: "integer", min: 1, max: 100, default: 40, dynamic: true },
    {
      id: "place",
      name: "Place",
      type: "select",
      default: "desk",
      potentialValues: [
        { id: "desk", name: "Desk" },
        { id: "wall", name: "Wall" },
      ],
      if: { settings: { watts: 5 } },
    },
  ],
};

async function openWindow(): Promise<Page> {
  await page.getByRole("menuitem", { name: "Addons" }).click();
  const window = await app.window("pq-editor://./addons");
  // Returns only once the page has drawn its text, so that callers can act on it at once.
  await window.getByText("Addons version").waitFor();
  return window;
}

/** Lets the window's folder picker give a folder with these files. */
const offerFolder = (window: Page, files: Record<string, string>) =>
  window.evaluate(async (contents) => {
    // The browser's private file system yields real directory handles without a native dialog,
    // which a test could not operate.
    const root = await navigator.storage.getDirectory();
    // The folder's name becomes the addon's id: the settings are later found under "my-lamp".
    const folder = await root.getDirectoryHandle("my-lamp", { create: true });
    for (const [name, content] of Object.entries(contents)) {
      const file = await folder.getFileHandle(name, { create: true });
      const stream = await file.createWritable();
      await stream.write(content);
      // What was written gets into the file only when the stream is closed.
      await stream.close();
    }
    // Has to be in place before "Select Folder" is clicked, and is gone when the window is loaded
    // anew.
    Object.assign(globalThis, { showDirectoryPicker: async () => folder });
  }, files);

test("an addon is imported, set, found, kept in a file and deleted; the editors hear of it", async () => {
  // Started before the settings window opens and awaited much later: a broadcast channel does not
  // repeat messages for those who listen too late.
  const heard = page.evaluate(
    () =>
      new Promise((resolve) => {
        // Messages with another power, such as the 1 that comes first, are passed over.
        new BroadcastChannel("addons-change").onmessage = ({ data }) =>
          data.store["my-lamp"].watts === 5 && resolve(data.store["my-lamp"]);
      }),
  );
  const window = await openWindow();
  await offerFolder(window, { "addon.json": JSON.stringify(lamp), "lamp.js": "1" });
  await window.getByText("Select Folder").click();
  await window.getByRole("switch", { name: "Lamp" }).waitFor();

  const power = window.getByLabel("Power", { exact: true });
  // -3 lies below the minimum of 1 and is raised to it.
  await power.fill("-3");
  await power.press("Enter");
  expect(await power.inputValue()).toBe("1");
  await power.fill("5");
  await power.press("Enter");
  await window.getByText("Wall").click();
  await window.getByText("Reload tabs to apply settings.").waitFor();
  expect(await heard).toMatchObject({ watts: 5 });

  const file = path.join(newFolder(), "settings.json");
  await window.getByText("Export settings").click();
  await app.saveTo(file);
  await expect.poll(() => fs.existsSync(file)).toBe(true);
  // Going back to 40 first proves that the 5 seen afterwards comes out of the file and was not
  // simply left over.
  await window.getByText("Reset all").click();
  await expect.poll(() => power.inputValue()).toBe("40");
  await window.locator('input[accept=".json"]').setInputFiles(file);
  await expect.poll(() => power.inputValue()).toBe("5");
  expect(await window.getByRole("radio", { name: "Wall" }).isChecked()).toBe(true);

  // What is typed anywhere is searched for.
  await window.locator("main").click({ position: { x: 5, y: 5 } });
  // Shares its beginning with "Power" but matches nothing, so the search has to compare more than
  // the first letters.
  await window.keyboard.type("powder");
  await window.getByText("No results.").waitFor();
  await window.getByRole("button", { name: "Clear search" }).click();
  // The addon is found by the name of one of its settings, not by its own.
  await window.keyboard.type("place");
  await window.getByRole("button", { name: "Delete" }).click();
  await window.getByRole("switch", { name: "Lamp" }).waitFor({ state: "detached" });
  expect(app.dialogs.at(-1)).toContain('delete "Lamp"');
});

test("an archive with an addon is taken, a broken one is refused with its reason", async () => {
  const window = await openWindow();
  const importZip = async (manifest: object) => {
    // The capital extension is deliberate input: the id expected below is "tools", in lower case
    // and without the ending. The manifest lies in a subfolder of the archive.
    const file = path.join(newFolder(), "Tools.ZIP");
    const files = { "some/addon.json": JSON.stringify(manifest), "some/lamp.js": "1" };
    const entries = Object.entries(files).map(([name, text]) => [name, new TextEncoder().encode(text)] as const);
    fs.writeFileSync(file, Buffer.concat(await packArchive(entries)));
    await window.locator('input[accept=".zip"]').setInputFiles(file);
  };
  // A select without its choices. The number in the message counts from 0, so the only setting is
  // "Setting 0".
  await importZip({ ...lamp, settings: [{ id: "place", name: "Place", type: "select" }] });
  await window.getByText('Setting 0: missing or invalid "potentialValues" field').waitFor();
  await importZip(lamp);
  await window.getByRole("switch", { name: "Lamp" }).waitFor();
  // The single key also shows that the refused archive left no entry behind.
  expect(await window.evaluate(() => Object.keys(JSON.parse(localStorage.customAddonsMetadata)))).toEqual(["tools"]);

  // Enter is not pressed, so closing the window must be enough to store the 7.
  await window.getByLabel("Power", { exact: true }).fill("7");
  await window.close({ runBeforeUnload: true });
  // The entry may not be there at the first look, hence the optional access and the polling.
  const power = () => page.evaluate(() => JSON.parse(localStorage["pq:addons"]).tools?.watts);
  await expect.poll(power).toBe(7);
});

test("blocks have the shape that was chosen from the start on, and a plain one once it is switched off", async () => {
  const shapes: number[][] = [];
  // Default settings, a notch of a chosen size, and the addon switched off, in the order of the
  // results expected below.
  for (const entry of [{}, { notchSize: 75 }, { enabled: false }]) {
    await page.evaluate((chosen) => {
      localStorage["pq:addons"] = JSON.stringify({ _: 5, "custom-block-shape": chosen });
    }, entry);
    await page.reload();
    await projectShown(page);
    await page.waitForFunction(() => AddonHooks.blocklyWorkspace);
    shapes.push(
      await page.evaluate(() => {
        const { CORNER_RADIUS, MIN_BLOCK_Y, NOTCH_HEIGHT } = AddonHooks.blockly.BlockSvg;
        // Rounded to one decimal, so that floating-point remainders do not break the comparison.
        return [CORNER_RADIUS, MIN_BLOCK_Y, NOTCH_HEIGHT].map((size) => Math.round(10 * size) / 10);
      }),
    );
  }
  // Between the first two rows only the notch differs, 0 against 4.2. The last row holds the plain
  // sizes: 4, 48 and 8.
  expect(shapes).toEqual([
    [12, 33.6, 0],
    [12, 33.6, 4.2],
    [4, 48, 8],
  ]);
});

test("a stage that was chosen to stand on the left is there from the start on", async () => {
  await page.evaluate(() => {
    localStorage["pq:addons"] = JSON.stringify({ _: 5, "editor-stage-left": { enabled: true } });
  });
  await page.reload();
  // Takes the direction at the first moment the columns exist, before the project is shown.
  // Waiting for the project first would also accept a stage that jumps to the left later.
  const first = await page.waitForFunction(() => {
    const columns = document.querySelector('[class*="gui_flex-wrapper_"]');
    return columns && getComputedStyle(columns).flexDirection;
  });
  expect(await first.jsonValue()).toBe("row-reverse");
  await projectShown(page);
});

test("styles of addons that have one colour for light themes and one for dark ones survive the build", async () => {
  const preview = page.locator(".za-comment-preview-inner");
  // A shadow whose value the browser cannot read computes to "none", which has no "1px" in it.
  expect(await preview.evaluate((element) => getComputedStyle(element).boxShadow)).toContain("1px");
});
