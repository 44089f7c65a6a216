/*
 * Drives the sprite pane of the running app with mouse, keyboard and touch input, then compares
 * what the page's `vm` holds with what is expected. Tests that need certain sprites build a
 * project and load it; the others work on the project that is open when they begin. Functions
 * given to `page.evaluate` run in the browser, so values from the test reach them only as
 * arguments, and results come back as copies. Where the app works on after an input, the checks
 * poll instead of reading once.
 */
import fs from "node:fs";
import path from "node:path";
import { expect, it } from "vitest";
import { buildProject, type SpriteSource, type Stack, set } from "#runtime/testing/build.ts";
import { newFolder } from "./driver.ts";
import { drag, loadProject, middle } from "./editor.ts";
import { app, isChanged, openSpriteProperties, page, part, spriteTile } from "./shared.ts";

const folder = newFolder();

/**
 * The first target is the stage, so it is cut off; the order of the rest is the order that the
 * sorting tests check.
 */
const sprites = () => page.evaluate(() => vm.runtime.targets.slice(1).map((target) => target.getName()));
/**
 * Gives one sprite as a JSON string, so that a single comparison covers its scripts, lists,
 * costumes and position.
 */
const stored = (name: string) =>
  page.evaluate((wanted) => vm.toJSON(vm.runtime.getSpriteTargetByName(wanted)!.id), name);

const load = (sources: Record<string, SpriteSource>) => loadProject(page, buildProject(sources));

type Touch = "touchStart" | "touchMove" | "touchEnd" | "touchCancel";

/**
 * Moves one finger in four equal steps through the browser's debugging protocol. From (0, 100) to
 * (40, 20) it passes (10, 80), (20, 60) and (30, 40). Passing "touchCancel" ends the gesture as if
 * the system had taken it over.
 */
async function swipe([x, y]: [number, number], [toX, toY]: [number, number], end: Touch = "touchEnd") {
  const session = await page.context().newCDPSession(page);
  const touch = (type: Touch, ...touchPoints: { x: number; y: number }[]) =>
    session.send("Input.dispatchTouchEvent", { type, touchPoints });
  await touch("touchStart", { x, y });
  for (const part of [0.25, 0.5, 0.75, 1]) {
    await touch("touchMove", { x: x + (toX - x) * part, y: y + (toY - y) * part });
  }
  // The protocol wants no touch points with an end or a cancel, since no finger is left on the
  // screen.
  await touch(end);
  await session.detach();
}

async function chooseFromMenu(name: string, entry: string) {
  await spriteTile(name).click({ button: "right" });
  await page.getByRole("menuitem", { name: entry, exact: true }).click();
}

/** Two pixels in three frames: both red, then the right one blue, then the left one green. */
const animation =
  "R0lGODlhAgABAJEAAP8AAAAA/wD/AAAAACH5BAQKAAAALAAAAAACAAEAAAICBFEAIfkEBAoAAAAsAQAAAAEAAQAAAgJMAQAh+QQECgAAACwAAAAAAQABAAACAlQBADs=";
const pixel = "iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8BQDwAEhQGAhKmMIQAAAABJRU5ErkJggg==";
const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="40" height="30"><circle r="9"/></svg>';
/**
 * Stored under an .svg name below, so the ending promises a picture that the content does not
 * hold.
 */
const noDrawing = "<html>Not found</html>";

it("makes sprites of files, and files of sprites", async () => {
  // The unreadable file comes first, which shows that a failure does not keep the later files from
  // being added.
  const files = { "lost.svg": noDrawing, "tree.svg": drawing, "my.photo.png": pixel, "dance.gif": animation };
  const paths = Object.entries(files).map(([name, text]) => {
    // The drawings are plain text, while the other two are base64 and must be decoded to bytes on
    // the way to the disk.
    fs.writeFileSync(path.join(folder, name), text, name.endsWith(".svg") ? "utf8" : "base64");
    return path.join(folder, name);
  });
  const exported = path.join(folder, "Pip.sprite3");
  await chooseFromMenu("Pip", "export");
  await app.saveTo(exported);
  // The exported file is uploaded again below, so it has to exist before the chooser gets its
  // path.
  await expect.poll(() => fs.existsSync(exported)).toBe(true);

  // Waiting starts before the click, because a chooser that opens earlier than the listener would
  // be missed.
  const chooser = page.waitForEvent("filechooser");
  await part("sprite-selector_add-button").hover();
  await page.getByRole("button", { name: "Upload Sprite" }).click();
  // This source file stands for a type that cannot be imported. The exported sprite goes last, and
  // its tile is awaited before the list is read just once.
  await (await chooser).setFiles([...paths, path.join(import.meta.dirname, "driver.ts"), exported]);

  await spriteTile("Pip2").waitFor();
  // A name ends at the first dot, so my.photo.png becomes "my", and the second Pip gets a number
  // because the first is still there.
  expect(await sprites()).toEqual(["Pip", "tree", "my", "dance", "Pip2"]);
  await page.getByText("Could not import: lost.svg, driver.ts").waitFor();
  const frames = await page.evaluate(async () => {
    const costumes = vm.runtime.getSpriteTargetByName("dance")!.getCostumes();
    return Promise.all(
      costumes.map(async ({ name, asset }: any) => {
        // The costumes are decoded and drawn to compare colours, which leaves open how the app
        // encodes each frame.
        const image = await createImageBitmap(new Blob([asset.data]));
        const context = new OffscreenCanvas(image.width, image.height).getContext("2d")!;
        context.drawImage(image, 0, 0);
        // Drops the alpha value and joins the other three, so a red pixel reads "255,0,0".
        const at = (x: number) => context.getImageData(x, 0, 1, 1).data.slice(0, 3).join();
        return [name, at(0), at(image.width - 1)];
      }),
    );
  });
  const [red, green, blue] = ["255,0,0", "0,255,0", "0,0,255"];
  // Each costume must be the whole picture at its moment, not just the part that the frame
  // changes: the third keeps the blue pixel of the second beside its own green one.
  expect(frames).toEqual([
    ["dance", red, red],
    ["dance2", red, blue],
    ["dance3", green, blue],
  ]);
});

it("adds what the libraries offer, without a network", async () => {
  // Picks the first card under a tag and returns the text on it, so that no test depends on what
  // the library lists first. The text is read before the click, while the card is surely there.
  const choose = async (menu: string, title: string, tag: string) => {
    await part(menu).getByRole("button", { name: title }).first().click();
    const library = page.getByRole("dialog", { name: title });
    await library.getByRole("button", { name: tag, exact: true }).click();
    const card = library.locator('[class^="library-item_library-item_"]').first();
    const name = await card.innerText();
    await card.click();
    return name;
  };
  const surprise = async (menu: string) => {
    await part(menu).hover();
    await part(menu).getByRole("button", { name: "Surprise" }).click();
  };
  const backdrops = () => page.evaluate(() => vm.runtime.targets[0]!.getCostumes().map(({ name }) => name));

  const sprite = await choose("sprite-selector_add-button", "Choose a Sprite", "Animals");
  await spriteTile(sprite).waitFor();
  // The name of the backdrop that is already there is read, not assumed; the chosen one must come
  // after it.
  const [first] = await backdrops();
  const backdrop = await choose("stage-selector_add-button", "Choose a Backdrop", "Outdoors");
  await expect.poll(backdrops).toEqual([first, backdrop]);
  await surprise("sprite-selector_add-button");
  // One sprite from the start, one chosen and one by surprise make three; the backdrops below add
  // up in the same way.
  await expect.poll(async () => (await sprites()).length).toBe(3);
  await surprise("stage-selector_add-button");
  await expect.poll(async () => (await backdrops()).length).toBe(3);

  await page.getByRole("tab", { name: "Sounds" }).click();
  const sounds = () => page.evaluate(() => vm.editingTarget!.getSounds().map(({ name }) => name));
  const before = await sounds();
  const sound = await choose("selector_new-buttons", "Choose a Sound", "Animals");
  // The edited target may have sounds already, so the count is compared with the one taken before.
  await expect.poll(async () => (await sounds()).length).toBe(before.length + 1);
  expect((await sounds()).at(-1)).toContain(sound);

  // What cannot be loaded is replaced by something else.
  const isWhole = await page.evaluate(() =>
    vm.runtime.targets.flatMap((target) =>
      [...target.getCostumes(), ...target.getSounds()].map(({ asset, assetId }) => asset?.assetId === assetId),
    ),
  );
  // A replacement has an asset whose id differs from the one that the costume or sound asks for,
  // and a missing asset has no id at all; both give false.
  expect(isWhole).not.toContain(false);
});

it("brings a deleted sprite back to its place, with all that it had", async () => {
  const scripts = [[["event_whenflagclicked"], set("mood", "fine")]] as SpriteSource["scripts"];
  // A neighbour on each side makes the place visible: a sprite put back at the end would give
  // First, Last, Middle.
  await load({ Stage: {}, First: {}, Middle: { scripts, lists: { things: [1, "two"] } }, Last: {} });
  await page.evaluate(async () => {
    const middle = vm.runtime.getSpriteTargetByName("Middle")!;
    // `duplicateCostume` takes an index and no sprite, so Middle has to be the edited one first.
    vm.setEditingTarget(middle.id);
    await vm.duplicateCostume(0);
    middle.setXY(40, 30);
  });
  const before = await stored("Middle");
  await chooseFromMenu("Middle", "delete");
  await spriteTile("Middle").waitFor({ state: "detached" });
  expect(await sprites()).toEqual(["First", "Last"]);

  await page.getByText("Edit", { exact: true }).click();
  await page.getByText("Restore Sprite").click();
  await spriteTile("Middle").waitFor();
  expect(await sprites()).toEqual(["First", "Middle", "Last"]);
  // Comparing the whole strings covers the script, the list, the second costume and the position
  // (40, 30) together.
  expect(await stored("Middle")).toBe(before);
});

it("changes a sprite by its fields and the dial, once for each", async () => {
  await page.evaluate(() => {
    // The list lives in the page, where the listener fills it, and outlasts each single `evaluate`
    // call.
    (globalThis as any).changes = [];
    vm.on("SPRITE_INFO_CHANGED", (_target, change) => (globalThis as any).changes.push(change));
  });
  // Hands out the collected changes and empties the list, so each reading covers only what
  // happened since the one before.
  const changes = () => page.evaluate(() => (globalThis as any).changes.splice(0));
  const field = (label: string) => page.getByLabel(label, { exact: true });
  await openSpriteProperties();
  // The changes are expected in the order of these entries. Renaming the sprite must not show up
  // among them.
  for (const [label, text] of Object.entries({ Sprite: "Robin", x: "12.7", y: "-30", Size: "50", Direction: "45" })) {
    await field(label).fill(text);
    await field(label).press("Enter");
  }
  // Going through fields without typing must report nothing, although x shows a rounded number.
  await field("Size").focus();
  await field("x").focus();
  // The sprite keeps 12.7 while its field shows 13; had leaving the field stored the shown text, a
  // fifth change would appear.
  expect(await changes()).toEqual([{ x: 12.7 }, { y: -30 }, { size: 50 }, { direction: 45 }]);
  expect([await sprites(), await field("x").inputValue()]).toEqual([["Robin"], "13"]);

  // Grabbed beside its middle, the handle does not jump.
  await field("Direction").click();
  const handle = part("dial_handle");
  const [x, y] = await middle(handle);
  // Grabs the handle 8 pixels right of its middle. The move of one pixel that follows may turn it
  // only slightly, so the direction stays within 2 degrees of 45.
  await page.mouse.move(x + 8, y);
  await page.mouse.down();
  await page.mouse.move(x + 8, y + 1);
  const [{ direction }] = await changes();
  expect(Math.abs(direction - 45)).toBeLessThan(2);
  const [centreX, centreY] = await middle(part("dial_dial"));
  // Left of the centre means a direction near -90; the limit of -60 leaves room for the distance
  // between pointer and handle.
  await page.mouse.move(centreX - 50, centreY);
  await page.mouse.up();
  // The long move and the release together make one change, so letting go must not report the
  // direction again.
  expect((await changes()).length).toBe(1);
  expect(await page.evaluate(() => vm.editingTarget!.direction)).toBeLessThan(-60);

  await spriteTile("Robin").click();
  await part("stage-selector_header").click();
  // With the stage selected there is no direction to set: the field is disabled and the dial has
  // to be closed.
  await expect.poll(() => field("Direction").isDisabled()).toBe(true);
  expect(await page.locator(".Popover").count()).toBe(0);
});

it("sorts sprites by mouse and by finger, and scrolls when a finger moves down", async () => {
  // Thirty tiles are enough to scroll, and names of equal length, s00 to s29, keep one from being
  // part of another.
  const names = Array.from({ length: 30 }, (_, i) => `s${String(i).padStart(2, "0")}`);
  await load({ Stage: {}, ...Object.fromEntries(names.map((name) => [name, {}])) });
  const firstFive = async () => (await sprites()).slice(0, 5);

  // The dragged sprite takes the place of the one it is dropped on, and those between move up: s01
  // lands behind s03.
  await drag(page, await middle(spriteTile("s01")), await middle(spriteTile("s03")));
  expect(await firstFive()).toEqual(["s00", "s02", "s03", "s01", "s04"]);

  // The system may take the finger away, and then nothing is dropped.
  await swipe(await middle(spriteTile("s00")), await middle(spriteTile("s03")), "touchCancel");
  // From s00, s02, s03, s01 the first goes to the place of the fourth, which gives s02, s03, s01,
  // s00.
  await swipe(await middle(spriteTile("s00")), await middle(spriteTile("s01")));
  expect(await firstFive()).toEqual(["s02", "s03", "s01", "s00", "s04"]);

  const [x, y] = await middle(spriteTile("s07"));
  // The finger goes up 100 pixels and only 5 sideways, which has to scroll the list and leave the
  // order alone.
  await swipe([x, y], [x + 5, y - 100]);
  const scrollTop = () => part("sprite-selector_scroll-wrapper").evaluate((list) => list.scrollTop);
  await expect.poll(scrollTop).toBeGreaterThan(20);
  expect(await firstFive()).toEqual(["s02", "s03", "s01", "s00", "s04"]);

  // The list glides on for a moment after the finger has left it.
  const glide = async () => {
    const before = await scrollTop();
    await page.waitForTimeout(100);
    return (await scrollTop()) - before;
  };
  // The list must be at rest before it is set to the top, or the rest of the glide would shift the
  // positions measured next.
  await expect.poll(glide).toBe(0);

  // A list that is scrolled on the way stands still while its tiles make room.
  await part("sprite-selector_scroll-wrapper").evaluate((list) => list.scrollTo(0, 0));
  const [left, top] = await middle(spriteTile("s03"));
  await page.mouse.move(left, top);
  await page.mouse.down();
  // Nine pixels are enough to begin the drag, so the wheel turns while a tile is held.
  await page.mouse.move(left + 9, top);
  await page.mouse.wheel(0, 100);
  await expect.poll(scrollTop).toBe(100);
  for (const step of [10, 11, 12]) {
    await page.mouse.move(left + step, top);
    // The second callback runs a frame after the first, so the page has been laid out and drawn
    // once since the move.
    await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve))));
    expect(await scrollTop()).toBe(100);
  }
  await page.mouse.move(left, top + 500);
  await page.mouse.up();

  // The click that ends a drag selects nothing.
  expect(await page.evaluate(() => vm.editingTarget!.getName())).toBe("s00");
  // The order has to be written to the file and read back, not just kept by the open project.
  await page.evaluate(async () => vm.loadProject(await vm.saveProjectZb3("arraybuffer")));
  expect(await firstFive()).toEqual(["s02", "s03", "s01", "s00", "s04"]);
});

it("puts sprites in front of each other as the dialog says", async () => {
  await load({ Stage: {}, Ant: {}, Bee: {}, Cat: {}, Dog: {} });
  // Lists the first letters from front to back. The slice makes a copy, so sorting leaves the
  // runtime's own order untouched.
  const layers = () =>
    page.evaluate(() =>
      vm.runtime.targets
        .slice(1)
        .sort((a: any, b: any) => b.getLayerOrder() - a.getLayerOrder())
        .map((target) => target.getName()[0])
        .join(""),
    );
  // Clears the mark of a changed project, so that the checks below can tell whether the dialog set
  // it.
  await page.evaluate(() =>
    AppStateStore.dispatch({ type: "zorbel-gui/project-changed/SET_PROJECT_CHANGED", changed: false }),
  );
  const rows = part("sprite-layer-modal_row").filter({ has: page.locator("input") });
  const open = () => page.getByRole("button", { name: "Manage sprite layers" }).click();
  expect(await layers()).toBe("DCBA");

  await open();
  // Typing a 1 brings Ant to the front: D, C, B, A becomes A, D, C, B. Dragging Dog to the end
  // then gives A, C, B, D.
  await rows.filter({ hasText: "Ant" }).locator("input").fill("1");
  await page.keyboard.press("Enter");
  await rows.filter({ hasText: "Dog" }).dragTo(rows.last());
  expect(await rows.locator('[class*="_name_"]').allInnerTexts()).toEqual(["Ant", "Cat", "Bee", "Dog"]);
  const handle = (name: string) => middle(rows.filter({ hasText: name }).getByRole("button"));
  await swipe(await handle("Cat"), await handle("Bee"));
  // The dialog works on an order of its own: until it is confirmed, neither the layers nor the
  // mark of a change may move.
  expect([await layers(), await isChanged()]).toEqual(["DCBA", false]);
  await page.getByRole("button", { name: "Confirm" }).click();
  expect([await layers(), await isChanged()]).toEqual(["ABCD", true]);

  await open();
  // As somebody who edits the project together with the user may do.
  await page.evaluate(() => vm.deleteSprite(vm.runtime.targets[1]!.id));
  // The open dialog has to drop the row of the deleted sprite, which leaves B, C, D.
  await expect.poll(() => rows.count()).toBe(3);
  // The 1 is not confirmed with Enter, so leaving the field is what moves Dog to the front.
  await rows.last().locator("input").fill("1");
  // On to the first button, which is Cancel, though the rows move at that moment.
  await page.keyboard.press("Tab");
  await page.keyboard.press("Enter");
  await rows.first().waitFor({ state: "detached" });
  // Cancelling drops the typed move, so the order is not D, B, C.
  expect(await layers()).toBe("BCD");
});

it("copies a script to the sprite on whose tile it is dropped", async () => {
  await load({ Stage: {}, Ant: { scripts: [[["motion_ifonedgebounce"], ["looks_show"]]] }, Bee: {} });
  await spriteTile("Ant").click();
  // Gives one string of opcodes for each target, the stage first, which is why the first entry
  // stays empty.
  const scripts = () =>
    page.evaluate(() =>
      vm.runtime.targets.map((target) =>
        Object.values<any>(target.blocks._blocks)
          .map(({ opcode }) => opcode)
          .join(),
      ),
    );
  const script = page.locator(".blocklyWorkspace .blocklyBlockCanvas > .blocklyDraggable").first();
  const { x, y } = (await script.boundingBox())!;
  // The script is measured once and grabbed at the same spot each time, so it has to return to its
  // place after every drop.
  const dragTo = async (name: string) => drag(page, [x + 8, y + 12], await middle(spriteTile(name)));
  const own = "motion_ifonedgebounce,looks_show";
  await dragTo("Bee");
  await expect.poll(scripts).toEqual(["", own, own]);
  // A drop on its own sprite must copy nothing. The next check shows it: Ant still has one script
  // while Bee has two.
  await dragTo("Ant");
  await dragTo("Bee");
  await expect.poll(scripts).toEqual(["", own, `${own},${own}`]);
});

it("copies a costume to the sprite on whose tile a finger drops it", async () => {
  await load({ Stage: {}, Ant: {}, Bee: {}, Cat: {} });
  await spriteTile("Ant").click();
  await page.getByRole("tab", { name: "Costumes" }).click();
  const costume = await middle(part("selector_list-item").first());
  const counts = () => page.evaluate(() => vm.runtime.targets.slice(1).map((target) => target.getCostumes().length));
  // The three sprites are loaded alike, so the count of the first serves for all.
  const [count] = await counts();
  await swipe(costume, await middle(spriteTile("Bee")));
  await expect.poll(counts).toEqual([count, count + 1, count]);
  await swipe(costume, await middle(spriteTile("Cat")));
  await expect.poll(counts).toEqual([count, count + 1, count + 1]);
});

it("shows the costumes of a running project without a document for each", async () => {
  // The endless loop keeps the project running while the tile is looked at.
  const film: Stack = [
    ["event_whenflagclicked"],
    ["looks_nextcostume"],
    ["control_forever", { SUBSTACK: [["motion_movesteps", { STEPS: 1 }]] }],
  ];
  await load({ Film: { scripts: [film] } });
  await page.evaluate(() => {
    const red =
      '<svg xmlns="http://www.w3.org/2000/svg" width="50" height="50"><path fill="red" d="M0 0h50v50H0z"/></svg>';
    // Replaces the second costume, index 1, which the script switches to from the first.
    vm.updateSvg(1, red, 25, 25);
  });
  await page.locator('[class^="green-flag"]').click();
  const picture = spriteTile("Film").locator(part("sprite-selector-item_sprite-image"));
  const color = () =>
    picture.evaluate((image: HTMLImageElement) => {
      // A picture of another kind gives a text instead of an error, so polling goes on until the
      // tile shows a PNG.
      if (!image.src.startsWith("data:image/png")) return "another document";
      const context = new OffscreenCanvas(1, 1).getContext("2d")!;
      context.drawImage(image, 0, 0, 1, 1);
      return String(context.getImageData(0, 0, 1, 1).data);
    });
  await expect.poll(color).toBe("255,0,0,255");
});
