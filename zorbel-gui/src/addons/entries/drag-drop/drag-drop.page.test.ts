/*
 * Drops made-up files on the editor's panes, monitors and question field, and checks what arrives
 * where. The first test follows costumes, sounds, backdrops, fonts, sprites and projects, the
 * second one text files. Both go through one helper that sends synthetic drag events, and both end
 * by checking that the page raised no errors.
 */
import fs from "node:fs";
import { createRequire } from "node:module";
import type { Locator } from "playwright-core";
import { expect, test } from "vitest";
import { encodeWav } from "#runtime/audio/wav.ts";
import { openEditor } from "../../testing/open-editor.ts";

type Given = [name: string, type: string, content: string | Uint8Array];

/** Drags files over an element and drops them there. Tells whether the page took them. */
const drop = (place: Locator, ...files: Given[]) =>
  place.evaluate(
    (element, given) => {
      // The files are built inside the page, as only plain data can be passed into it. That is why
      // their contents travel as arrays of numbers.
      const dataTransfer = new DataTransfer();
      for (const [name, type, bytes] of given) {
        dataTransfer.items.add(new File([new Uint8Array(bytes)], name, { type }));
      }
      // dispatchEvent returns false once a listener has called preventDefault, so true here means
      // taken. The pair holds the answer to dragover first, then to drop.
      return ["dragover", "drop"].map(
        (kind) => !element.dispatchEvent(new DragEvent(kind, { bubbles: true, cancelable: true, dataTransfer })),
      );
    },
    files.map(([name, type, content]) => [name, type, [...Buffer.from(content)]] as const),
  );

const svg = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><rect width="9" height="9"/></svg>';
const picture = Buffer.from(
  "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAQAAAC1HAwCAAAAC0lEQVR42mNk+A8AAQUBAScY42YAAAAASUVORK5CYII=",
  "base64",
);
const sound = encodeWav(22_050, [new Float32Array(100)]);
const font = fs.readFileSync(
  createRequire(import.meta.url).resolve("@fontsource/caveat/files/caveat-latin-400-normal.woff2"),
);

test("files land where they belong, and what cannot be added is named", async () => {
  const { change, dispatch, editor, errors, page, part } = await openEditor(
    { "drag-drop": {}, "better-img-uploads": {} },
    { windows: false },
  );
  /** What was added to whom. */
  const added = () =>
    editor.evaluate(({ vm }) => {
      const { fontManager, targets } = vm.runtime;
      // The first costume of each target is skipped, since it was there before anything was
      // dropped.
      const names = targets.flatMap((target) =>
        [...target.getCostumes().slice(1), ...target.getSounds()].map(({ name }) => `${target.getName()}: ${name}`),
      );
      return [...names, ...fontManager.getFonts().map(({ name }) => name), targets.length].join();
    });
  await editor.evaluate(({ vm }) => {
    // Cuts each target down to its first costume and no sounds, so that the names listed later
    // come from the drops alone.
    for (const { sprite } of vm.runtime.targets) [sprite.sounds.length, sprite.costumes.length] = [0, 1];
  });
  // Exported while it has a single costume, so dropping it later adds to the count of targets but
  // adds no name.
  const sprite = await editor.evaluate(async ({ vm }) => {
    const file = await vm.exportSprite(vm.editingTarget!.id);
    return [...new Uint8Array(await file.arrayBuffer())];
  });
  await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 1 });
  const list = part("selector_wrapper");

  // The second and third files carry no MIME type, so their names or contents have to tell what
  // they are. The one that cannot be added does not keep the others out.
  await drop(list, ["b.svg", "image/svg+xml", svg], ["a.png", "", picture], ["letter.pdf", "", "%PDF"]);
  await page.getByText("letter.pdf").waitFor();
  // The number at the end counts the targets: the stage and Pip.
  expect(await added()).toBe("Pip: b,Pip: a,2");
  // The costume tab is still open, yet the file becomes a sound.
  await drop(list, ["chirp.wav", "audio/wav", sound]);
  await page.locator('input[value="chirp"]').waitFor();
  await drop(part("stage-selector_stage-selector"), ["sky.svg", "image/svg+xml", svg]);
  await expect.poll(added).toBe("Stage: sky,Pip: b,Pip: a,Pip: chirp,2");
  await drop(list, ["Hand.woff2", "", font]);
  await page.getByRole("dialog").getByText("Hand").first().waitFor();
  await page.keyboard.press("Escape");
  // Only the count changes, from 2 to 3.
  await drop(part("sprite-selector_sprite-selector"), ["bird.sprite3", "", new Uint8Array(sprite)]);
  await expect.poll(added).toBe("Stage: sky,Pip: b,Pip: a,Pip: chirp,Hand,3");

  await change("drag-drop", { "use-hd-upload": true });
  await drop(part("sprite-selector_sprite-selector"), ["photo.png", "image/png", picture]);
  // A PNG that went through the HD upload ends up as an SVG costume, which tells the two ways of
  // uploading apart.
  const format = () => editor.evaluate(({ vm }) => vm.editingTarget!.getCostumes()[0]!.dataFormat);
  await expect.poll(format).toBe("svg");

  // The window opens projects. It gets what the page has not taken.
  expect(await drop(list.or(part("sprite-selector_sprite-selector")).first(), ["game.zb3", "", "PK"])).toEqual([
    true,
    false,
  ]);
  // The menu bar is no drop target, so neither event is taken.
  expect(await drop(part("gui_menu-bar-position"), ["sky.svg", "image/svg+xml", svg])).toEqual([false, false]);
  await change("drag-drop", { enabled: false });
  expect(await drop(part("sprite-selector_sprite-selector"), ["a.png", "", picture])).toEqual([false, false]);
  expect(errors).toEqual([]);
});

test("text files fill lists and answer questions", async () => {
  const { editor, errors, page, part } = await openEditor({ "drag-drop": {} });
  const items = () => editor.evaluate(({ vm }) => vm.getVariable(null, "fruits")!.value);
  await editor.evaluate(({ vm }) => {
    // The old item shows that a drop replaces the list's contents and does not add to them.
    vm.runtime.getTargetForStage()!.createVariable("fruits", "fruits", "list").value = ["old"];
    const monitor = {
      id: "fruits",
      opcode: "data_listcontents",
      params: { LIST: "fruits" },
      mode: "list",
      visible: true,
    };
    vm.runtime.requestAddMonitor({ ...monitor, value: [], x: 5, y: 5, width: 100, height: 150 } as never);
    vm.runtime.emit("QUESTION", "Who?");
  });
  const list = part("monitor_list-monitor");
  // Windows line ends must not leave a carriage return on the first item.
  await drop(list, ["fruits.txt", "text/plain", "apple\r\npear"]);
  await expect.poll(items).toEqual(["apple", "pear"]);
  // UTF-16 text with a byte order mark, whose umlaut would be garbled if it were read as UTF-8.
  await drop(list, ["old.txt", "text/plain", Buffer.from("\ufeffkäse\nbrot", "utf16le")]);
  await expect.poll(items).toEqual(["käse", "brot"]);
  await drop(list, ["picture.png", "image/png", picture]);
  await page.getByText("picture.png").waitFor();
  // A picture is named in a message and leaves the list as it was.
  expect(await items()).toEqual(["käse", "brot"]);

  const field = part("question_question-input").locator("input");
  await field.fill("<old>");
  // Selects the three letters between the brackets, which the dropped text is to replace.
  await field.evaluate((input: HTMLInputElement) => input.setSelectionRange(1, 4));
  // Joined, the texts are "x\ny" and "z\n\n". The line ends at the very end are dropped and the
  // inner one becomes a space, which gives "x yz".
  await drop(field, ["1.txt", "", "x\ny"], ["2.txt", "", "z\n\n"]);
  await expect.poll(() => field.inputValue()).toBe("<x yz>");
  // The inserted text stays selected, so the next key replaces it and leaves the brackets.
  await page.keyboard.type("!");
  expect(await field.inputValue()).toBe("<!>");
  expect(errors).toEqual([]);
});
