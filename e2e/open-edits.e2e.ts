/*
 * Tries every place in the table below where people type and checks that half-typed text already
 * counts as unsaved work and reaches the saved file. A row's `begin` opens its field and types the
 * first letters, and `rest` holds what is typed later. The test body is the same for all rows: it
 * saves a known project, begins the edit, tries to close the window, types the rest and saves with
 * the keyboard. Where a row has `saved`, that text is then looked for in the new file.
 */
import fs from "node:fs";
import path from "node:path";
import { expect, it } from "vitest";
import { encodeWav } from "#runtime/audio/wav.ts";
import { openArchive } from "#runtime/serialise/archive.ts";
import { buildProject, variableId } from "#runtime/testing/build.ts";
import { newFolder } from "./driver.ts";
import { loadProject } from "./editor.ts";
import { app, chooseInMenuBar, isChanged, openSpriteProperties, page, part } from "./shared.ts";

/** The project in a file, with the texts of its drawings. */
async function read(file: string): Promise<string> {
  const archive = await openArchive(new Uint8Array(fs.readFileSync(file)));
  // Sounds and bitmap pictures are left out, as they would decode to nothing readable.
  const names = archive.names.filter((name) => /\.(json|svg)$/.test(name));
  const texts = await Promise.all(names.map(async (name) => new TextDecoder().decode((await archive.read(name))!)));
  return texts.join("\n");
}

async function openCostumes() {
  await page.getByRole("tab", { name: "Costumes" }).click();
  // The tab appears before the canvas is done. Rows that draw or pick colours must not click while
  // it is still busy.
  await page.locator("canvas[aria-busy=false]").waitFor();
}

/** Places where people type. Each row puts the first letters there; the rest follows. */
const edits: Record<string, { begin(): Promise<unknown>; rest: string; saved?: string }> = {
  // The file's name tells it.
  "the project's title": {
    begin: () => page.getByPlaceholder("Project title here").fill("Bi"),
    rest: "rds",
  },
  "a sprite's name": {
    begin: async () => {
      await openSpriteProperties();
      await page.getByPlaceholder("Name").fill("Wr");
    },
    rest: "en",
    saved: '"name":"Wren"',
  },
  "a sprite's place": {
    begin: async () => {
      await openSpriteProperties();
      // Exact, because a placeholder otherwise matches on any text that contains an x.
      await page.getByPlaceholder("x", { exact: true }).fill("7");
    },
    rest: "8",
    saved: '"x":78',
  },
  "an entry of a list on the stage": {
    begin: async () => {
      await page
        .locator(`[class^="monitor_"][data-id="${variableId("fruits")}"]`)
        .getByText("pear")
        .click();
      // The click has to select the old entry: the search is for "plum" with its quotes, so
      // "pearplum" would not pass.
      await page.keyboard.type("pl");
    },
    rest: "um",
    saved: '"plum"',
  },
  "a number in a block": {
    begin: async () => {
      // This is the 10 from the only block of the test's project. Typing must replace it, since 43
      // and 21 have to give exactly "4321" and not "104321".
      await page.locator(".blocklyBlockCanvas").first().getByText("10").first().click();
      await page.keyboard.type("43");
    },
    rest: "21",
    saved: '"4321"',
  },
  "a comment": {
    begin: async () => {
      await page
        .locator("svg.blocklySvg")
        .first()
        .click({ button: "right", position: { x: 700, y: 400 } });
      await page.getByText("Add Comment").click();
      await page.keyboard.type("to ");
    },
    rest: "do",
    saved: '"to do"',
  },
  "a costume's name": {
    begin: async () => {
      await openCostumes();
      await page.getByLabel("Costume", { exact: true }).fill("fro");
    },
    rest: "nt",
    saved: '"name":"front"',
  },
  "a sound's name": {
    begin: async () => {
      await page.getByRole("tab", { name: "Sounds" }).click();
      // A hundred silent samples are enough, as just the name matters here. It comes from the
      // file's name, so the field to fill is the one that shows "chirp".
      const buffer = Buffer.from(encodeWav(22_050, [new Float32Array(100)]));
      const file = { name: "chirp.wav", mimeType: "audio/wav", buffer };
      await part("selector_wrapper").locator("input[type=file]").setInputFiles(file);
      await page.locator('input[value="chirp"]').fill("twe");
    },
    rest: "et",
    saved: '"name":"tweet"',
  },
  "a variable's value": {
    begin: async () => {
      await page.getByRole("tab", { name: "Variables" }).click();
      // Goes behind "pear", the last line, so that the line break starts a third entry.
      await page.getByLabel("fruits").press("Control+End");
      await page.keyboard.type("\nki");
    },
    rest: "wi",
    saved: '"kiwi"',
  },
  "a variable's name": {
    begin: async () => {
      await page.getByRole("tab", { name: "Variables" }).click();
      await page.locator(".za-var-manager-name input").fill("ber");
    },
    rest: "ries",
    saved: '"berries"',
  },
  "a text in a costume": {
    begin: async () => {
      await openCostumes();
      await page.getByTitle("Text (T)").click();
      // The box is in page coordinates, so 60 pixels are added to land inside the canvas and not
      // on its corner.
      const { x, y } = (await page.locator("canvas[aria-busy]").boundingBox())!;
      await page.mouse.click(x + 60, y + 60);
      await page.keyboard.type("He");
    },
    rest: "llo",
    saved: "Hello",
  },
  "a colour in a costume": {
    begin: async () => {
      await openCostumes();
      await page.getByTitle("Select (S)").click();
      // The colour button changes what is selected, so everything is selected first.
      await page.keyboard.press("Control+a");
      await part("color-button_color-button").first().click();
      // Already a complete colour in its short form, the same as #113355. It must stay as typed,
      // or the rest would not make #13579b of it.
      await page.getByPlaceholder("#123abc").fill("#135");
    },
    rest: "79b",
    saved: "#13579b",
  },
};

it.each(Object.entries(edits))("%s that is being typed counts as work, and is in the file", async (_name, edit) => {
  // The monitor carries the same id as the list variable, which ties it to that list and lets the
  // row above find it by `data-id`.
  const list = { id: variableId("fruits"), opcode: "data_listcontents", params: { LIST: "fruits" }, mode: "list" };
  await loadProject(page, {
    ...buildProject({
      Stage: { lists: { fruits: ["apple", "pear"] } },
      Pip: { scripts: [[["motion_movesteps", { STEPS: 10 }]]] },
    }),
    monitors: [{ ...list, visible: true, x: 10, y: 10, width: 150, height: 200 }],
  });
  const file = path.join(newFolder(), "Game.zb3");
  // Saving once gives the project a file, so that Control+s later writes there without asking for
  // a place. It also makes sure that the edit is the only unsaved work.
  await chooseInMenuBar("File", "Save as...");
  await app.saveTo(file);
  await page.getByText("Saved to your computer.").waitFor();
  expect(await isChanged()).toBe(false);

  await edit.begin();
  // Lets the page object to being closed. The question that "Stay" answers is the proof that the
  // first letters count as work.
  await page.close({ runBeforeUnload: true });
  await app.answer("Stay");
  // Whoever is asked in between goes on typing.
  await page.keyboard.type(edit.rest);
  // A save is noticed by the file's inode. This relies on saving to put a new file in the place of
  // the old one: writing into the same file would leave the number as it is, and the poll would
  // run out.
  const before = fs.statSync(file).ino;
  await page.keyboard.press("Control+s");
  await expect.poll(() => fs.statSync(file).ino).not.toBe(before);
  if (edit.saved) expect(await read(file)).toContain(edit.saved);
});
