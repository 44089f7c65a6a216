/*
 * Gives the editor files and projects that are too large, damaged, odd or cut short, and checks
 * what it shows, what it keeps open and what ends up on disk. Archives are built in Node with
 * `packArchive`, or by the page's own `vm`, written to a temporary folder and opened as a user
 * would; other projects go straight to `loadProject`. The results are read from the page, from
 * `vm` and from the saved bytes. Renaming variables across sprites and the timers of a sandboxed
 * extension are covered as well.
 */
import fs from "node:fs";
import path from "node:path";
import { Uint8ArrayReader, Uint8ArrayWriter, ZipReader } from "@zip.js/zip.js";
import { expect, it } from "vitest";
import { packArchive } from "#runtime/serialise/pack.ts";
import { md5 } from "#runtime/storage/md5.ts";
import { buildProject, drawingId, get, set, variableId } from "#runtime/testing/build.ts";
import { newFolder } from "./driver.ts";
import { loadProject } from "./editor.ts";
import { app, chooseInMenuBar, openFile, page, part } from "./shared.ts";

/**
 * Several tests write here, so each file needs a name of its own.
 */
const folder = newFolder();

/** A PNG of a few bytes that says it has 20,000 by 20,000 pixels. */
const huge = Buffer.alloc(2000);
// As `latin1` each character becomes one byte; in UTF-8 the first would take two and shift the
// signature. A PNG keeps its width at byte 16 and its height at byte 20. At four bytes a pixel
// this picture would need 1.6 GB.
huge.write("\x89PNG\r\n\x1a\n", "latin1");
huge.writeUInt32BE(20_000, 16);
huge.writeUInt32BE(20_000, 20);

it("refuses pictures that no machine can hold, says which, and keeps the open project", async () => {
  const picture = path.join(folder, "huge.png");
  fs.writeFileSync(picture, huge);
  // Waiting starts before the click, or the event could pass unnoticed.
  const chooser = page.waitForEvent("filechooser");
  await part("sprite-selector_add-button").hover();
  await page.getByRole("button", { name: "Upload Sprite" }).click();
  await (await chooser).setFiles(picture);
  await page.getByText("Too large to import: huge.png").waitFor();

  const file = path.join(folder, "huge.zb3");
  // Lets the editor itself write a project with the huge picture. Bytes travel between Node and
  // the page as plain arrays of numbers and are wrapped again on either side.
  const bytes = await page.evaluate(
    async (data) => {
      const asset = vm.storage!.createAsset(vm.storage!.AssetType.ImageBitmap, "png", new Uint8Array(data), null, true);
      // This is the live costume of the open project, changed in place. Its old values are put
      // back after saving, so that the picture exists only in the file.
      const before = vm.editingTarget!.getCostumes()[0]!;
      const { asset: kept, ...record } = before;
      const md5ext = `${asset.assetId}.png`;
      Object.assign(before, { name: "sky", asset, assetId: asset.assetId, md5ext, md5: md5ext, dataFormat: "png" });
      const archive = await vm.saveProjectZb3("arraybuffer");
      Object.assign(before, record, { asset: kept });
      return [...new Uint8Array(archive)];
    },
    [...huge],
  );
  fs.writeFileSync(file, Buffer.from(bytes));
  await app.openFrom(page, file, () => chooseInMenuBar("File", "Load from your computer"));
  const message = page.locator('[class*="load-problem-modal_error"]');
  await expect.poll(() => message.inputValue()).toContain('"sky" is too large: it has 20,000 × 20,000 pixels');
  // The names are those of the project that was open before, so the refused file has replaced
  // nothing.
  expect(await page.evaluate(() => vm.runtime.targets.map((target) => target.getName()))).toEqual(["Stage", "Pip"]);
});

it("opens a damaged file without the damage, names it, and never saves over the file", async () => {
  const drawing = (colour: string) =>
    `<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><rect width="9" height="9" fill="${colour}"/></svg>`;
  const file = path.join(folder, "old disk.zb3");
  const project = buildProject({ Pip: {} }) as any;
  // Each drawing is named after the MD5 of its content, so a later change to the content no longer
  // fits the name. Stage and sprite share both drawings.
  const names = ["red", "green"].map((colour) => ({ colour, md5ext: `${md5(Buffer.from(drawing(colour)))}.svg` }));
  for (const target of project.targets) target.costumes = names.map(({ colour, md5ext }) => ({ name: colour, md5ext }));
  const files = names.map(({ colour, md5ext }) => [md5ext, Buffer.from(drawing(colour))] as const);
  const pieces = await packArchive([["project.json", Buffer.from(JSON.stringify(project))], ...files], false);
  const bytes = Buffer.concat(pieces);
  // "blue " with its space is as long as "green", so every offset in the archive stays right and
  // only the content differs. The search works because the drawing's text lies in the archive
  // uncompressed, and the `"/>` keeps it from matching the costume's name in `project.json`.
  bytes.write("blue ", bytes.indexOf('green"/>'));
  fs.writeFileSync(file, bytes);

  await openFile(file);
  // One changed drawing is reported twice, once for each target that uses it.
  await page.getByRole("alert").filter({ hasText: "Missing or changed: green (Stage), green (Pip)" }).waitFor();
  const shown = () => page.evaluate(() => vm.editingTarget!.getCostumes().map(({ asset }) => asset!.decodeText()));
  expect(await shown()).toEqual([drawing("red"), drawing("blue ")]);
  await page.keyboard.press("Control+s");
  // Saving has to ask for a place here, although the project came from a file. The comparison
  // below shows that the damaged original kept every byte.
  const copy = path.join(folder, "rescued.zb3");
  await app.saveTo(copy);
  await page.getByText("Saved to your computer.").waitFor();
  expect(fs.readFileSync(file).equals(bytes)).toBe(true);
  await openFile(copy);
  expect(await shown()).toEqual([drawing("red"), drawing("blue ")]);
  // The copy was written from what the editor held, so opening it must raise no new complaint.
  expect(await page.getByRole("alert").count()).toBe(0);
});

it("shows the scripts and some of the variables of a project full of odd things", async () => {
  const project = buildProject({ Pip: { scripts: [[["looks_say", { MESSAGE: "a\uffffb" }]]] } }) as any;
  const [block] = Object.values<any>(project.targets[1].blocks);
  // None of this can stand in XML as it is: a tag or attribute name may not contain spaces or
  // brackets, `x:y` uses an undeclared prefix, and U+FFFF in the message is not an allowed
  // character. The blocks must still reach the workspace.
  block.mutation = { tagName: "a b><", children: [], "no name": "1", "x:y": "2" };
  const monitor = { opcode: "sensing_answer", params: {}, mode: "default", visible: true, x: 5, y: 5 };
  // Each gets its own id, so they count as 5000 separate monitors, of which 500 are to be shown.
  project.monitors = Array.from({ length: 5000 }, (_, i) => ({ ...monitor, id: `m${i}` }));
  await loadProject(page, project);
  await page.getByText("This project shows too many variables at once.").waitFor();
  expect(await part("monitor_monitor-container").count()).toBe(500);
  const types = () =>
    page.evaluate(() => AddonHooks.blocklyWorkspace.getAllBlocks(false).map((each: any) => each.type));
  await expect.poll(types).toEqual(["looks_say", "text"]);
});

it("renames and deletes a variable in all sprites at once", async () => {
  // Refers to the variable by its name, not its id, so a rename has to change this text too.
  const read = ["sensing_of", { OBJECT: "_stage_", PROPERTY: "score" }] as [string, Record<string, string>];
  const say = ["looks_say", { MESSAGE: get("score") }] as any;
  await loadProject(
    page,
    buildProject({ Ant: { scripts: [[set("score", 1), set("x", read)]] }, Bee: { scripts: [[say]] } }),
  );
  const id = variableId("score");
  // Functions given to `evaluate` cannot see variables of the test, so the method's name and
  // arguments are handed over.
  const inWorkspace = (name: string, ...args: unknown[]) =>
    page.evaluate(([name, args]) => AddonHooks.blocklyWorkspace[name as string](...(args as unknown[])), [name, args]);
  // Asks `vm` for Bee's blocks, to see changes beyond the sprite whose blocks are in the
  // workspace.
  const beeSays = () => page.evaluate(() => vm.runtime.getSpriteTargetByName("Bee")!.blocks.toXML());
  await expect
    .poll(() => page.evaluate(() => AddonHooks.blocklyWorkspace.getAllBlocks(false).length))
    .toBeGreaterThan(3);

  // The id stays the same under the new name, which is why the deletion below can use it again.
  await inWorkspace("renameVariableById", id, "points");
  await page
    .locator(".blocklyText", { hasText: /^points$/ })
    .nth(1)
    .waitFor();
  await expect.poll(beeSays).toContain(">points<");
  await inWorkspace("deleteVariableById", id);
  // The two are the block in Ant that sets the variable and the one in Bee that reads it; the
  // block that refers to it by name is not counted.
  expect(app.dialogs.at(-1)).toBe('Delete the "points" variable and all blocks that use it (2)?');
  await expect.poll(beeSays).not.toContain("data_variable");
  // `false` means undo rather than redo. A single step must bring the variable back in Bee as
  // well.
  await inWorkspace("undo", false);
  await expect.poll(beeSays).toContain(">points<");
});

it("lets the timers of a sandboxed extension run in time", async () => {
  const extension = `
    let count = 0;
    setInterval(() => count++, 20);
    const getInfo = () => ({ id: "ticks", name: "Ticks", blocks: [{ opcode: "count", blockType: "reporter", text: "count" }] });
    Zorbel.extensions.register({ getInfo, count: () => count });`;
  const address = `data:application/javascript,${encodeURIComponent(extension)}`;
  await page.evaluate((url) => vm.extensionManager.loadExtensionURL(url), address);
  const count = () => page.evaluate(() => vm.runtime._primitives.ticks_count!({}, {} as never) as Promise<number>);
  // The counter has been running since the extension loaded, so only the difference is measured.
  // Two seconds at 20 ms allow about 100 ticks; asking for more than 10 leaves room for a slow
  // machine.
  const before = await count();
  await page.waitForTimeout(2000);
  // Throttled, it would be 2.
  expect((await count()) - before).toBeGreaterThan(10);
});

it("saves a project over its file as it was opened", async () => {
  // The bytes appended to this small picture make the three files differ, and would be lost if
  // saving encoded the pictures anew.
  const pixel = "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR42mNk+A8AAQUBAScY42YAAAAASUVORK5CYII=";
  // What follows on a picture is no part of it.
  const pictures = ["a", "b", "c"].map((letter): [string, Buffer] => [
    `${letter.repeat(32)}.png`,
    Buffer.concat([Buffer.from(pixel, "base64"), Buffer.alloc(50_000, letter)]),
  ]);
  const project = buildProject({ Pip: {} }) as any;
  project.targets[1].costumes = pictures.map(([md5ext]) => {
    const assetId = md5ext.slice(0, 32);
    return { name: assetId[0], assetId, md5ext, dataFormat: "png", rotationCenterX: 0, rotationCenterY: 0 };
  });
  // The stage still uses the drawing that `buildProject` gives it, so the archive has to contain
  // it.
  const drawing = Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="2" height="2"/>');
  const main: [string, Buffer] = ["project.json", Buffer.from(JSON.stringify(project))];
  const archive = Buffer.concat(await packArchive([main, [`${drawingId}.svg`, drawing], ...pictures]));
  const file = path.join(folder, "pictures.zb3");
  fs.writeFileSync(file, archive);

  await app.openFrom(page, file, () => chooseInMenuBar("File", "Load from your computer"));
  // Three costumes are the sign that this project has replaced the one before.
  await page.waitForFunction(() => vm.runtime.targets[1]?.getCostumes().length === 3);
  // The second round saves over a file that the editor has already written once. No place to save
  // is chosen in either, so the shortcut must write to the opened file.
  for (const name of ["Wren", "Robin"]) {
    await page.evaluate((name) => vm.renameSprite(vm.runtime.targets[1]!.id, name), name);
    await page.keyboard.press("Control+s");
    // The file is read only after the project counts as unchanged, which marks the end of saving.
    await page.waitForFunction(() => !AppStateStore.getState().zorbelGui.projectChanged);
    const entries = await new ZipReader(new Uint8ArrayReader(fs.readFileSync(file)), {
      checkSignature: true,
    }).getEntries();
    const read = async (name: string) => {
      const entry = entries.find(({ filename }) => filename === name);
      return Buffer.from(await (entry as any).getData(new Uint8ArrayWriter()));
    };
    expect(String(await read("project.json"))).toContain(name);
    // Compares whole entries, including the 50,000 bytes behind each picture.
    for (const [name, content] of pictures) expect((await read(name)).equals(content)).toBe(true);
  }
});

it("says so when a file is lost while it is read", async () => {
  const file = path.join(newFolder(), "lost.zb3");
  fs.writeFileSync(file, "the beginning");
  // Empties the file once the page asks for its content, after it was chosen but before the
  // request goes on.
  await page.context().route("**/.bridge/*", (route) => {
    fs.truncateSync(file);
    return route.continue();
  });
  await openFile(file);
  await expect.poll(() => part("load-problem-modal_error").inputValue()).toContain("could not be read to its end");
  // The context outlives this test, and the handler would empty the file again on each later
  // request of this kind.
  await page.context().unroute("**/.bridge/*");
});
