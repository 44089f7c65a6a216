/*
 * Drives the costume tab with real files, clicks and strokes, and checks the result in the vm's
 * costumes, the store of the paint editor and the tiles. Pictures come in by upload or straight
 * through vm.addCostume. The editor opens a costume and stores a stroke on its own time, so tests
 * wait with costumeOpen or for a canvas that is not busy before they draw, and poll for the stored
 * result. A few leave out that wait on purpose, to act in the very moment when the editor is still
 * at work. An undo stack of length 1 serves as the sign that a costume has just been opened anew.
 */
import fs from "node:fs";
import path from "node:path";
import type { Locator } from "playwright-core";
import { expect, it } from "vitest";
import { newFolder } from "./driver.ts";
import { drag, middle } from "./editor.ts";
import { chooseInMenuBar, page, part } from "./shared.ts";

const folder = newFolder();
const tiles = () => part("selector_list-item");
/**
 * The name has to match as a whole, or "dance" would find "dance2" and "dance3" as well.
 */
const tile = (name: string) => tiles().filter({ has: page.getByText(name, { exact: true }) });
const costumes = () => page.evaluate(() => vm.editingTarget!.getCostumes().map(({ name }) => name));
const selected = () => part("selector_list-item").and(part("sprite-selector-item_is-selected")).innerText();

/** Waits until the chosen costume can be drawn on. */
async function costumeOpen(): Promise<void> {
  // Finds an element that is busy itself or has a busy canvas inside. Joined with the editor's
  // container below, it covers both the container and the canvas.
  const busy = page.locator('[aria-busy="true"], :has(canvas[aria-busy="true"])');
  // Any value of the attribute will do here. Without this wait, a count of 0 could also mean that
  // the editor is not there yet.
  await page.locator("canvas[aria-busy]").waitFor();
  await expect.poll(() => part("paint-editor_editor-container").and(busy).count()).toBe(0);
}

/**
 * The order of the entries matters, because the first test uploads them in this order and expects
 * the costumes in the same one. Text and encoding stand in the order in which Buffer.from and
 * writeFileSync take them.
 */
const files: Record<string, [text: string, encoding: BufferEncoding]> = {
  "tree.svg": ['<svg xmlns="http://www.w3.org/2000/svg" width="40" height="30"><circle r="9"/></svg>', "utf8"],
  "sizeless.svg": ['<svg xmlns="http://www.w3.org/2000/svg"><rect width="20" height="10"/></svg>', "utf16le"],
  // A drawing with the ending of another format, as the web has them.
  "drawing.png": [
    '<svg xmlns="http://www.w3.org/2000/svg" width="20" height="10"><rect width="9" height="9"/></svg>',
    "utf8",
  ],
  "note.png": ["This is no picture.", "utf8"],
  "nothing.jpg": ["", "utf8"],
  "my.photo.png": [
    "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==",
    "base64",
  ],
  // Three frames.
  "dance.gif": [
    "R0lGODlhAgABAJEAAP8AAAAA/wD/AAAAACH5BAQKAAAALAAAAAACAAEAAAICBFEAIfkEBAoAAAAsAQAAAAEAAQAAAgJMAQAh+QQECgAAACwAAAAAAQABAAACAlQBADs=",
    "base64",
  ],
};

/**
 * Kept apart from the files above, since the first test uploads all of those and counts on the
 * names that result.
 */
const others: typeof files = {
  "wide.svg": [
    '<svg xmlns="http://www.w3.org/2000/svg" width="900" height="50"><rect width="900" height="50"/></svg>',
    "utf8",
  ],
};

async function upload(...names: string[]) {
  const paths = names.map((name) => path.join(folder, name));
  // A name that is in neither table fails here, as undefined cannot be spread.
  for (const [i, name] of names.entries()) fs.writeFileSync(paths[i]!, ...(files[name] ?? others[name])!);
  // The waiting starts before the click that opens the chooser. Begun afterwards, it could miss
  // the event.
  const chooser = page.waitForEvent("filechooser");
  // The upload button belongs to a menu that opens while the pointer is over its first button.
  await part("selector_new-buttons").getByRole("button").first().hover();
  await page.getByRole("button", { name: "Upload Costume" }).click();
  await (await chooser).setFiles(paths);
}

it("adds pictures of every kind, names those that are none, and keeps their order", async () => {
  await page.getByRole("tab", { name: "Costumes" }).click();
  const before = await costumes();
  await upload(...Object.keys(files));
  await page.getByText("Could not import: note.png, nothing.jpg").waitFor();
  expect(await page.getByText("Importing…").count()).toBe(0);
  // Eight files less two that are no pictures leave six, of which the three frames of dance.gif
  // become costumes of their own. A name ends at the first dot, so my.photo.png gives "my".
  const added = ["tree", "sizeless", "drawing", "my", "dance", "dance2", "dance3"];
  expect(await costumes()).toEqual([...before, ...added]);
  expect(await selected()).toContain("dance3");
  expect(await tile("tree").innerText()).toContain("40 x 30");
  // Each of the 7 new costumes has its centre in the middle. For the tree of 40 by 30 that is (20,
  // 15), which doubled gives its size again.
  const centres = await page.evaluate(() =>
    vm
      .editingTarget!.getCostumes()
      .slice(-7)
      .map(({ rotationCenterX, rotationCenterY, size }) => [rotationCenterX * 2, rotationCenterY * 2, ...size!]),
  );
  for (const [x, y, width, height] of centres) expect([x, y]).toEqual([width, height]);

  // The selected costume stays selected while another one is moved past it.
  await tile("my").click();
  // The drag works with coordinates measured beforehand, so the tile has to be in view before they
  // are taken.
  await tile("sizeless").scrollIntoViewIfNeeded();
  await drag(page, await middle(tile("sizeless")), await middle(tile("dance2")));
  // Dropped on dance2, the moved costume takes the place after it.
  const order = [...before, "tree", "drawing", "my", "dance", "dance2", "sizeless", "dance3"];
  expect(await costumes()).toEqual(order);
  expect(await selected()).toContain("my");

  await tile("dance2").click({ button: "right" });
  await page.getByRole("menuitem", { name: "delete" }).click();
  await expect.poll(costumes).toEqual(order.filter((name) => name !== "dance2"));
  // The costume returns to its old place between dance and sizeless, not to the end.
  await chooseInMenuBar("Edit", "Restore Costume");
  await expect.poll(costumes).toEqual(order);
  // Saving and loading again shows that the new order is in the file and not merely in the tab.
  await page.evaluate(async () => vm.loadProject(await vm.saveProjectZb3("arraybuffer")));
  expect(await costumes()).toEqual(order);
});

it("opens every picture that the stage shows, whatever another program has called it", async () => {
  await page.getByRole("tab", { name: "Costumes" }).click();
  // The key is the ending that the costume claims, the value the file whose content it gets. Thus
  // "svg" holds the pixels of a PNG file and "png" holds a drawing, while the GIF is what it says.
  const pictures = { gif: "dance.gif", svg: "my.photo.png", png: "drawing.png" };
  for (const [ending, file] of Object.entries(pictures)) {
    // The bytes go to the page as plain numbers and become a Uint8Array again there.
    const bytes = [...Buffer.from(...files[file]!)];
    await page.evaluate(
      async ([ending, bytes]) => {
        const storage = vm.storage!;
        // The type follows the claimed ending, so for two of the three it contradicts the content.
        const type = storage.AssetType[ending === "svg" ? "ImageVector" : "ImageBitmap"];
        const asset = storage.createAsset(type, ending, new Uint8Array(bytes), null, true);
        await vm.addCostume(`${asset.assetId}.${ending}`, { name: `a ${ending}`, asset });
      },
      [ending, bytes] as const,
    );
    await tile(`a ${ending}`).click();
    // The field shows the name once the editor has turned to this costume. Waiting for an idle
    // canvas alone could still meet the one before.
    await expect.poll(() => part("fixed-tools_costume-input").inputValue()).toBe(`a ${ending}`);
    await costumeOpen();
    // Without a selection, all that is there.
    await page.getByRole("button", { name: "Copy" }).click();
    const copied = () => page.evaluate(() => AppStateStore.getState().zorbelPaint.clipboard.items[0]?.[0]);
    // What was copied tells how the content was read: the drawing named png gives a path, the
    // other two give pixels.
    await expect.poll(copied).toBe(ending === "png" ? "Path" : "Raster");
  }
});

it("stores what is drawn in the costume it was drawn in, though another is chosen at once", async () => {
  await page.getByRole("tab", { name: "Costumes" }).click();
  const count = (await costumes()).length;
  await part("selector_new-buttons").hover();
  await part("selector_new-buttons").getByRole("button", { name: "Paint" }).click();
  await expect.poll(() => tiles().count()).toBe(count + 1);
  // The ID is made from the content, so a changed ID means a changed picture.
  const assets = () => page.evaluate(() => vm.editingTarget!.getCostumes().map(({ assetId }) => assetId));
  const before = await assets();
  await page.getByRole("button", { name: "Brush" }).click();
  const canvas = part("paint-editor_canvas-container").locator("canvas").first();
  const [x, y] = await middle(canvas);
  await drag(page, [x - 30, y], [x + 30, y + 20]);
  // Follows the stroke without a wait, while the stroke may not be stored yet.
  await tiles().first().click();
  await expect.poll(assets).not.toEqual(before);
  const after = await assets();
  // Everything but the last costume is as before, so the change awaited above must have gone to
  // the last one, where the stroke was drawn.
  expect(after.slice(0, -1)).toEqual(before.slice(0, -1));

  // A save has the last stroke in it.
  await tiles().last().click();
  // The editor and the vm have to agree on the last costume. Otherwise costumeOpen could find the
  // first one still open and idle, and the stroke would go there.
  await page.waitForFunction(
    () => AddonHooks.editor.assets.selectedIndex("costume") === vm.editingTarget!.getCostumes().length - 1,
  );
  await costumeOpen();
  await drag(page, [x - 30, y + 40], [x + 30, y + 60]);
  // Nothing is awaited between the stroke and this call, so toJSON itself has to bring the pending
  // stroke into the project.
  const stored = await page.evaluate(() => JSON.parse(vm.toJSON()).targets[1].costumes.at(-1).assetId);
  expect(stored).not.toBe(after.at(-1));

  // The sprite's tile shows each stroke, however long ago the last one was.
  const picture = (place: Locator) => place.locator(part("sprite-selector-item_sprite-image")).getAttribute("src");
  // The last costume is the chosen one, so its tile and the tile of the sprite have to show the
  // same image.
  const isShown = async () => (await picture(tiles().last())) === (await picture(part("sprite-selector_sprite")));
  await expect.poll(isShown).toBe(true);
  await drag(page, [x - 30, y + 80], [x + 30, y + 90]);
  // Waits until the new stroke is stored. Before that both tiles might still agree on the old
  // picture.
  await expect.poll(async () => (await assets()).at(-1)).not.toBe(stored);
  await expect.poll(isShown).toBe(true);
});

it("changes no costume that is no longer chosen, however quickly another follows", async () => {
  await page.getByRole("tab", { name: "Costumes" }).click();
  await costumeOpen();
  const assets = () => page.evaluate(() => vm.editingTarget!.getCostumes().map(({ assetId }) => assetId));
  const before = await assets();
  await page.keyboard.press("Control+a");
  // The places are measured beforehand, so that the three clicks follow each other without a
  // search for elements in between.
  const [first, second, flip] = await Promise.all(
    [tiles().first(), tiles().last(), page.getByRole("button", { name: "Flip Horizontal" })].map(middle),
  );
  // The last of a quick series is opened a moment later.
  for (const place of [second!, first!, flip!]) await page.mouse.click(...place);
  await page.keyboard.press("Delete");
  await costumeOpen();
  expect((await assets())[1]).toBe(before[1]);
});

it("shows a stroke on the stage that follows at once when everything before it was undone", async () => {
  const [shown, stored] = await page.evaluate(async () => {
    const noise = (side: number) => {
      // Random pixels hardly compress, so writing the picture with a side of 900 takes a while,
      // and no two pictures are alike.
      const data = Uint8ClampedArray.from({ length: side * side * 4 }, () => Math.random() * 256);
      return { width: side, height: side, data };
    };
    // Makes a small picture the current file of the costume, the one that is read again below.
    await vm.updateBitmap(0, noise(2), 1, 1);
    const costume = vm.editingTarget!.getCostumes()[0]!;
    // The file that it was opened with is read again, while the new picture is being written.
    await Promise.all([vm.putCostume(0, { ...costume }), vm.updateBitmap(0, noise(900), 450, 450)]);
    return [vm.renderer!.getSkinSize(costume.skinId!), costume.size];
  });
  // The renderer counts in stage units and the costume in pixels: 900 pixels at two a unit are
  // 450. The picture with a side of 2 would give far smaller numbers in the first pair.
  expect([shown, stored]).toEqual([
    [450, 450],
    [900, 900],
  ]);
});

it("keeps the text that is being written when a costume arrives that took its time", async () => {
  await page.getByRole("tab", { name: "Costumes" }).click();
  await page.locator("canvas[aria-busy=false]").waitFor();
  await page.getByTitle("Text (T)").click();
  const [x, y] = await middle(page.locator("canvas[aria-busy]"));
  await page.mouse.click(x - 100, y - 100);
  // The text is not finished by a click or a key, so it is still open for writing when the other
  // costume arrives.
  await page.keyboard.type("Hello");
  await page.evaluate(() => {
    const { asset, rotationCenterX, rotationCenterY } = vm.editingTarget!.getCostumes()[1]!;
    // Reuses the picture of the second costume, as the test needs an arrival and not a new
    // drawing.
    const late = { name: "late", asset, rotationCenterX, rotationCenterY, bitmapResolution: 1 };
    return vm.addCostume(`${asset!.assetId}.svg`, late, vm.editingTarget!.id);
  });
  await expect.poll(selected).toContain("late");
  // The text has to be in costume 0, where it was written, although the editor has moved on to the
  // late one.
  await expect.poll(() => page.evaluate(() => vm.getCostume(0))).toContain("Hello");
});

it("draws and measures a text anew once the rare letters of its font are there", async () => {
  await page.getByRole("tab", { name: "Costumes" }).click();
  await costumeOpen();
  await page.evaluate(() => {
    AppStateStore.dispatch({ type: "zorbel-paint/fonts/CHANGE_FONT", font: "Handwriting" } as never);
  });
  await page.getByTitle("Text (T)").click();
  await page.locator("canvas[aria-busy]").click({ position: { x: 40, y: 60 } });
  // Put in as a whole, because most keyboards have no single key for these letters.
  await page.keyboard.insertText("Zażółć gęślą jaźń");
  // The difference between the width that the browser measures with the loaded font and the one
  // that the drawing has for its text. It becomes 0 when the editor has measured again.
  const widths = () =>
    page.evaluate(async () => {
      // Asking for the font with one of its rare letters loads the part that contains it. Measured
      // earlier, the context would use a substitute.
      await document.fonts.load("40px Handwriting", "ż");
      const context = document.createElement("canvas").getContext("2d")!;
      context.font = "40px Handwriting";
      const { paper } = globalThis as unknown as { paper: paper.PaperScope };
      const [text] = paper.project.getItems({ className: "PointText" });
      return Math.round(context.measureText("Zażółć gęślą jaźń").width - text!.bounds.width);
    });
  await expect.poll(widths).toBe(0);
  // So does the tile.
  await page.locator("canvas[aria-busy]").click({ position: { x: 40, y: 500 } });
  // The click outside has finished the text. The source of the tile's image then has to carry font
  // rules of its own, since an SVG shown as an image cannot use the fonts of the page.
  await tiles().locator('img[src*="unicode-range"]').waitFor();
});

it("undoes the user's own strokes, and no others, when somebody else draws in the same costume", async () => {
  await page.getByRole("tab", { name: "Costumes" }).click();
  await page.locator("canvas[aria-busy=false]").waitFor();
  await page.getByTitle("Rectangle (R)").click();
  const drawing = () => page.evaluate(() => vm.editingTarget!.getCurrentCostume()!.asset!.decodeText());
  // Splitting gives one more than there are paths. That does no harm, as counts are compared only
  // with each other.
  const count = async () => (await drawing()).split("<path").length;
  const before = await drawing();
  const [x, y] = await middle(page.locator("canvas[aria-busy]"));
  // Each rectangle is 50 wide and they start at -150, -80 and -10, so there is a gap of 20 between
  // neighbours and none covers another.
  const draw = (left: number) => drag(page, [x + left, y - 150], [x + left + 50, y - 100]);
  await draw(-150);
  await expect.poll(drawing).not.toBe(before);
  const one = await count();
  await draw(-80);
  await draw(-10);
  await expect.poll(count).toBe(one + 2);

  await page.evaluate(() => {
    const costume = vm.editingTarget!.getCurrentCostume()!;
    const { renderer, storage } = vm.runtime;
    const stroke = '<path d="M9,9h9" stroke="#123456"/>';
    // The stroke goes in just before the closing tags, which the lookahead finds without consuming
    // them.
    const text = costume.asset!.decodeText().replace(/(?=<[/]g><[/]svg>$)/, stroke);
    const asset = storage!.createAsset(storage!.AssetType.ImageVector, "svg", text, null, true);
    const md5ext = `${asset.assetId}.svg`;
    const skinId = renderer!.createSVGSkin(text, [costume.rotationCenterX, costume.rotationCenterY]);
    // Written into the costume directly, past the editor, as a change from elsewhere would be.
    // emitTargetsUpdate then makes it known.
    Object.assign(costume, { asset, assetId: asset.assetId, md5: md5ext, md5ext, skinId });
    vm.emitTargetsUpdate();
  });
  // The editor has opened it anew.
  await expect.poll(() => page.evaluate(() => AppStateStore.getState().zorbelPaint.undo.stack.length)).toBe(1);
  // Each press counts, though the editor opens the costume again after every step.
  for (let i = 0; i < 3; i++) await page.keyboard.press("Control+z");
  // With n paths at the start the count was n + 1, and n + 2 after the first rectangle. Three
  // rectangles and the foreign stroke make n + 5, and three undone steps lead back to n + 2.
  await expect.poll(count).toBe(one);
  expect(await drawing()).toContain("#123456");
  // Nothing is left to undo although the other stroke is still there, so it did not become a step
  // of this user.
  await expect.poll(() => page.getByTitle("Undo").first().isDisabled()).toBe(true);
});

it("keeps the open drawing when the stage gets another size, and its steps", async () => {
  await page.getByRole("tab", { name: "Costumes" }).click();
  const canvas = page.locator("canvas[aria-busy=false]");
  await canvas.waitFor();
  /** The file, and where it lies. */
  const picture = () =>
    page.evaluate(() => {
      const { md5ext, rotationCenterX, rotationCenterY } = vm.editingTarget!.getCurrentCostume()!;
      return [md5ext, rotationCenterX, rotationCenterY].join(" ");
    });
  const pictures = [await picture()];
  const draw = async (x: number) => {
    await page.getByTitle("Rectangle (R)").click();
    const [left, top] = await middle(canvas);
    await drag(page, [left + x, top - 100], [left + x + 30, top - 60]);
  };
  const stored = async () => {
    // Polls for a change from the last known state. Called after a stroke, it therefore waits for
    // that stroke and adds its result to the list.
    await expect.poll(picture).not.toBe(pictures.at(-1));
    pictures.push(await picture());
  };
  await draw(-150);
  await stored();
  // Its report is still to come when the size changes.
  await draw(-100);
  await page.evaluate(() => vm.setStageSize(600, 400));
  await stored();
  await expect.poll(() => page.evaluate(() => AppStateStore.getState().zorbelPaint.undo.stack.length)).toBe(1);
  await canvas.waitFor();
  await draw(-50);
  await stored();
  for (const key of ["Control+z", "Control+y"]) {
    // reverse turns the list round in place. From p0 to p3 the first pass gets p2, p1, p0 for
    // undo; the second turns it back and gets p1, p2, p3 for redo. The state that is already shown
    // is skipped by slice(1).
    for (const expected of pictures.reverse().slice(1)) {
      await page.keyboard.press(key);
      await expect.poll(picture).toBe(expected);
      // The costume may be opened again after a step, and the next key has to find the editor
      // ready.
      await canvas.waitFor();
    }
  }
});

it("leaves bitmaps as large as they are when they are touched", async () => {
  await page.getByRole("tab", { name: "Costumes" }).click();
  const canvas = page.locator("canvas[aria-busy=false]");
  await canvas.waitFor();
  const now = () =>
    page.evaluate(() => {
      const { bitmapResolution, name, ...costume } = vm.editingTarget!.getCurrentCostume()!;
      const place = [...costume.size!, costume.rotationCenterX, costume.rotationCenterY];
      // Lengths are divided by the resolution, so they can be compared when it changes. A size of
      // 1600 by 900 with centre (300, 0) at 2 gives 800, 450, 150 and 0.
      return { name, file: costume.md5ext, place: place.map((length) => length / bitmapResolution) };
    });
  // Playwright offers no way to change the pixel ratio of an open page, so this goes through the
  // browser's own protocol.
  const session = await page.context().newCDPSession(page);
  for (const [name, size, centre, bitmapResolution] of [
    ["one pixel a unit", [100, 60], [50, 30], 1],
    ["beyond the stage", [1600, 900], [300, 0], 2],
    ["too large for any art board", [4100, 4100], [0, 0], 2],
  ] as const) {
    await page.evaluate(
      async ([name, [width, height], [x, y], bitmapResolution]) => {
        const canvas = new OffscreenCanvas(width, height);
        canvas.getContext("2d")!.fillRect(0, 0, width, height);
        const data = new Uint8Array(await (await canvas.convertToBlob()).arrayBuffer());
        const { storage } = vm.runtime;
        const asset = storage!.createAsset(storage!.AssetType.ImageBitmap, "png", data, null, true);
        const place = { rotationCenterX: x, rotationCenterY: y, bitmapResolution };
        await vm.addCostume(`${asset.assetId}.png`, { name, asset, ...place }, vm.editingTarget!.id);
      },
      [name, size, centre, bitmapResolution] as const,
    );
    const before = await now();
    expect(before.name).toBe(name);
    // Its tile has a small copy. The pixels of each picture that is shown stay in memory.
    const shown = tile(name).locator(part("sprite-selector-item_sprite-image"));
    // It stays sharp when the page is zoomed, which also changes its size.
    const { width, height } = page.viewportSize()!;
    // The first round zooms in and makes the page one pixel narrower, the second brings back the
    // usual scale and width.
    for (const [deviceScaleFactor, room] of [
      [2, width - 1],
      [1, width],
    ] as const) {
      const screen = { width: room, height, deviceScaleFactor, mobile: false };
      await session.send("Emulation.setDeviceMetricsOverride", screen);
      await expect
        .poll(() => shown.evaluate((image: HTMLImageElement) => image.naturalWidth))
        .toBe(Math.min(size[0], 64 * deviceScaleFactor));
    }
    await costumeOpen();
    await page.getByTitle("Brush (B)").click();
    const [x, y] = await middle(canvas);
    await drag(page, [x + 60, y + 60], [x + 70, y + 70]);
    await expect.poll(async () => (await now()).file).not.toBe(before.file);
    // The stroke changed the file but neither size nor centre, so nothing was cut off or scaled on
    // the way through the art board.
    expect((await now()).place).toEqual(before.place);
    await page.keyboard.press("Control+z");
    await expect.poll(now).toEqual(before);
  }

  // A drawing that becomes one is not cut either, and undo brings the drawing back.
  await upload("wide.svg");
  await expect.poll(async () => (await now()).name).toBe("wide");
  await costumeOpen();
  const drawing = await now();
  await page.getByText("Convert to Bitmap").click();
  await expect.poll(async () => (await now()).file).toContain(".png");
  // The bitmap may have more pixels than the drawing had units. Divided by its resolution, size
  // and centre have to be the same.
  await expect.poll(async () => (await now()).place).toEqual(drawing.place);
  // It is opened anew, on an art board that is large enough.
  await expect.poll(() => page.evaluate(() => AppStateStore.getState().zorbelPaint.undo.stack.length)).toBe(1);
  await costumeOpen();
  await page.keyboard.press("Control+z");
  await expect.poll(now).toEqual(drawing);
});

it("undoes and does again what was done before the costume was opened anew or the user was elsewhere", async () => {
  await page.getByRole("tab", { name: "Costumes" }).click();
  await upload("wide.svg");
  await expect.poll(async () => (await costumes()).at(-1)).toBe("wide");
  await costumeOpen();
  const file = () => page.evaluate(() => vm.editingTarget!.getCurrentCostume()!.md5ext);
  // The file names after each step, beginning with the drawing. Inside this test the list hides
  // the table of the same name, which upload still uses.
  const files = [await file()];
  /** Waits until the editor has taken the step, for which it may have to open the costume. */
  const step = async (act: () => Promise<void>) => {
    // A handle keeps the object in the page, so that the comparison below is one of identity. A
    // copy sent to the test would differ in any case.
    const before = await page.evaluateHandle(() => AppStateStore.getState().zorbelPaint.undo);
    await act();
    await page.waitForFunction((former) => {
      const { undo } = AppStateStore.getState().zorbelPaint;
      // The stack is empty for a moment when a costume is opened again, and that moment must not
      // pass for the finished step.
      return undo !== former && undo.stack.length > 0;
    }, before);
    await costumeOpen();
  };
  await page.getByText("Convert to Bitmap").click();
  // The bitmap is too large for the art board of the drawing.
  await expect.poll(file).toContain(".png");
  await expect.poll(() => page.evaluate(() => AppStateStore.getState().zorbelPaint.undo.stack.length)).toBe(1);
  await costumeOpen();
  files.push(await file());
  const [x, y] = await middle(page.locator("canvas[aria-busy]"));
  // The rectangle floats above the bitmap until the next press.
  for (const [tool, left] of [
    ["Rectangle (R)", 30],
    ["Brush (B)", 80],
  ] as const) {
    await page.getByTitle(tool).click();
    await step(() => drag(page, [x + left, y + 60], [x + left + 20, y + 80]));
    await expect.poll(file).not.toBe(files.at(-1));
    files.push(await file());
  }
  for (const key of ["Control+z", "Control+y"]) {
    for (const name of ["Code", "Costumes"]) await page.getByRole("tab", { name }).click();
    // Another costume is opened and then this one again, after the change of tabs. The steps
    // therefore have to outlive both ways of leaving the editor.
    for (const costume of [part("selector_list-item").first(), part("selector_list-item").last()]) {
      await costume.click();
      await costumeOpen();
    }
    // Four files make three steps in each direction. The list is turned round in place, so the
    // second pass walks it forwards again.
    for (const expected of files.reverse().slice(1)) {
      await step(() => page.keyboard.press(key));
      await expect.poll(file).toBe(expected);
    }
  }
});

it("gives a typed name to no other costume when its own goes meanwhile", async () => {
  await page.getByRole("tab", { name: "Costumes" }).click();
  await costumeOpen();
  const before = await costumes();
  // Typed but not confirmed, so the name is still waiting in the field when its costume
  // disappears.
  await part("fixed-tools_costume-input").fill("typed");
  // As when somebody else deletes it.
  await page.evaluate(() => void vm.deleteCostume(0));
  // Enter comes after the tile has gone. By then index 0 belongs to the next costume, which would
  // get the name if the field went by position.
  await expect.poll(() => tiles().count()).toBe(before.length - 1);
  await page.keyboard.press("Enter");
  expect(await costumes()).toEqual(before.slice(1));
});
