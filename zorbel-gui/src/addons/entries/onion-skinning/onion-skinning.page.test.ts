/*
 * Runs onion skinning in a real editor page. openCostumes() fills a sprite with given drawings,
 * opens the paint editor and returns helpers that select costumes and sum up the skins as one
 * string. The tests compare that string, or the bounds and pixels of a skin, after sorting,
 * drawing, zoom bar changes and new fonts. Skins are drawn in idle time, so what is expected to
 * appear is polled for.
 */
import fs from "node:fs";
import { createRequire } from "node:module";
import { expect, test } from "vitest";
import type { Costume } from "#runtime/model/records.ts";
import type { StoredSettings } from "../../settings-store.ts";
import { openEditor } from "../../testing/open-editor.ts";

/**
 * An ES module has no require of its own; this one finds the font file inside its package.
 */
const require = createRequire(import.meta.url);
const NAMESPACE = "http://www.w3.org/2000/svg";

/** A square of 20 by 20 in units of the stage. */
const square = (colour: string) =>
  `<svg xmlns="${NAMESPACE}" width="20" height="20" viewBox="0 0 20 20"><rect width="20" height="20" fill="${colour}"/></svg>`;

/** Opens the paint editor on costumes with these names and drawings. */
async function openCostumes(settings: StoredSettings, drawings: [name: string, svg: string, x: number, y: number][]) {
  const opened = await openEditor({ "onion-skinning": settings });
  const { dispatch, editor } = opened;
  await editor.evaluate(async ({ vm }, all) => {
    const { storage } = vm.runtime;
    const target = vm.editingTarget!;
    for (const [name, svg, rotationCenterX, rotationCenterY] of all) {
      const data = new TextEncoder().encode(svg);
      const asset = storage!.createAsset(storage!.AssetType.ImageVector, "svg", data, null, true);
      const record = { name, asset, rotationCenterX, rotationCenterY } as Partial<Costume>;
      await vm.addCostume(`${asset.assetId}.svg`, record, target.id);
    }
    // The costumes that were there before stand in front, so deleting the first one until the
    // count fits leaves just the new ones. They are added beforehand, so the target is never
    // emptied.
    while (target.getCostumes().length > all.length) vm.deleteCostume(0);
  }, drawings);

  /** Resolves when another costume is open. */
  const opens = async (act: () => unknown) => {
    // The listener has to be in place before act() runs, or a quick load would be missed. The
    // handle points to an object that lives in the page, so its done flag can be polled from here.
    const loaded = await editor.evaluateHandle(({ hooks }) => {
      const opening = { done: false };
      const stop = hooks.paint.costumeLoaded.on("test", () => {
        stop();
        opening.done = true;
      });
      return opening;
    });
    await act();
    await expect.poll(() => loaded.evaluate(({ done }) => done)).toBe(true);
  };
  await opens(() => dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 1 }));
  // Returns without waiting for the costume to load, unlike select(). The index is looked up by
  // name each time, because sorting moves the costumes.
  const choose = (name: string) =>
    editor.evaluate(({ hooks, vm }, wanted) => {
      const index = vm.editingTarget!.getCostumes().findIndex((costume) => costume.name === wanted);
      hooks.editor.assets.selectItem("costume", index);
    }, name);
  const select = (name: string) => opens(() => choose(name));
  /** The place of their layer, and of each skin the opacity and the colour in its middle. */
  const skins = () =>
    editor.evaluate(({ hooks }) => {
      const layers = hooks.paint.scope()?.project.layers ?? [];
      const found = layers.filter(({ data }) => data.za_isOnionLayer);
      // A count in place of the skins covers both no layer and a second one left behind.
      if (found.length !== 1) return `${found.length} layers`;
      const place = found[0] === layers.at(-1) ? "front" : found[0]!.index;
      const children = found[0]!.children as paper.Raster[];
      return [
        place,
        ...children.map((skin) => {
          const { width, height } = skin.size;
          // Opacities are fractions such as 0.15, so they are rounded to whole percents before
          // they are compared.
          return `${Math.round(skin.opacity * 100)} % ${skin.getPixel(width / 2, height / 2).toCSS(true)}`;
        }),
      ].join(", ");
    });
  return { ...opened, choose, select, skins };
}

const colours = ["red", "white", "green", "black"];

test("the neighbours shine through, wherever they are sorted, and leave no trace in what is drawn", async () => {
  const { change, choose, dispatch, editor, errors, page, part, select, skins } = await openCostumes(
    { next: 1, mode: "tint" },
    colours.map((colour) => [colour, square(colour), 10, 10]),
  );
  await select("green");
  expect(await skins()).toBe("0 layers");
  await page.getByTitle("Toggle Onion Skinning").click();
  // White has full brightness and takes the whole tint, #ff0000. Black keeps a third of it: 255 /
  // 3 = 85, which is 55 in hex.
  await expect.poll(skins).toBe("front, 25 % #ff0000, 25 % #000055");
  await editor.evaluate(({ vm }) => vm.reorderCostume(vm.editingTarget!.id, 0, 1));
  // Red now stands right before green. Its brightness is 1/3, so its share is 1/3 + 1/3 × 2/3 =
  // 5/9, and 255 × 5/9 is about 142, or 8e in hex.
  const shown = "front, 25 % #8e0000, 25 % #000055";
  await expect.poll(skins).toBe(shown);

  // Draws a second square, and copies all there is.
  const canvas = part("paint-editor_canvas-container").locator("canvas").first();
  const box = (await canvas.boundingBox())!;
  await dispatch({ type: "zorbel-paint/modes/CHANGE_MODE", mode: "RECT" });
  await page.mouse.move(box.x + 30, box.y + 30);
  await page.mouse.down();
  await page.mouse.move(box.x + 60, box.y + 60, { steps: 3 });
  await page.mouse.up();
  // Lists the shapes in the stored svg of the third costume, which is the green one. A skin saved
  // along with the drawing would add an image to the list.
  const stored = () =>
    editor.evaluate(({ vm }) => {
      const { asset } = vm.editingTarget!.getCostumes()[2]!;
      return asset!
        .decodeText()
        .match(/<(path|rect|image)/g)
        ?.join(" ");
    });
  await expect.poll(stored).toBe("<path <path");
  await dispatch({ type: "zorbel-paint/modes/CHANGE_MODE", mode: "SELECT" });
  await page.keyboard.press("Control+a");
  await page.keyboard.press("Control+c");
  // Selecting all takes the two squares only, since the skins are locked and lie in another layer.
  expect(await editor.evaluate(({ store }) => store.getState().zorbelPaint.clipboard.items.length)).toBe(2);
  await page.keyboard.press("Control+z");
  await expect.poll(stored).toBe("<rect");
  expect(await skins()).toBe(shown);
  await page.getByText("Convert to Bitmap").click();
  // The square of 20 stage units becomes a bitmap with two pixels for each unit.
  await expect.poll(() => editor.evaluate(({ vm }) => vm.editingTarget!.getCostumes()[2]!.size)).toEqual([40, 40]);
  expect(await skins()).toBe(shown);

  // Nothing of the costumes in between appears.
  for (const name of ["white", "red", "black"]) await choose(name);
  // Black is the last costume, so green alone is left to shine through. CSS green is 0, 128, 0: a
  // brightness of about 0.167, a share of about 0.445 and a red of 113, or 71 in hex.
  await expect.poll(skins).toBe("front, 25 % #710000");
  await change("onion-skinning", { enabled: false });
  expect(await skins()).toBe("0 layers");
  await page.getByTitle("Toggle Onion Skinning").waitFor({ state: "hidden" });
  await change("onion-skinning", { enabled: true });
  // The skins return without a click on the toggle, because the options last while the addon is
  // off.
  await expect.poll(skins).toBe("front, 25 % #710000");
  expect(errors).toEqual([]);
});

test("what is changed beside the zoom shows at once, and nothing to show switches the skins off", async () => {
  const { errors, page, select, skins } = await openCostumes(
    { default: true, previous: 2 },
    colours.map((colour) => [colour, square(colour), 10, 10]),
  );
  await select("green");
  // White is next to the edited costume and gets 25 %. Red is two away and gets 25 - 10 = 15 %.
  await expect.poll(skins).toBe("front, 15 % #ff0000, 25 % #ffffff");
  await page.getByTitle("Onion Skinning Settings").click();
  await page.getByText("Behind").click();
  await page.getByText("Tint", { exact: true }).click();
  // The 1 is the index of the layer when it lies behind the drawing.
  await expect.poll(skins).toBe("1, 15 % #8e0000, 25 % #ff0000");
  const opacity = page.getByRole("spinbutton", { name: "Opacity (%)" });
  await opacity.fill("50");
  await expect.poll(skins).toBe("1, 40 % #8e0000, 50 % #ff0000");
  await opacity.fill("");
  // The emptied field counts as an opacity of zero, which switches the skins off as a whole.
  await expect.poll(skins).toBe("0 layers");
  await page.getByTitle("Toggle Onion Skinning").click();
  // Toggling brings the opacity back to 25, while the mode and the layering stay as they were
  // chosen.
  await expect.poll(skins).toBe("1, 15 % #8e0000, 25 % #ff0000");
  expect(errors).toEqual([]);
});

test.each([
  [
    "with a corner of its own",
    `<svg xmlns="${NAMESPACE}" width="40" height="20" viewBox="10,5,40,20"><rect x="10" y="5" width="40" height="20"/></svg>`,
  ],
  [
    "whose tags have a prefix",
    `<svg:svg xmlns:svg="${NAMESPACE}" width="40" height="20"><svg:script>parent.hasRun = true</svg:script><svg:rect width="40" height="20" onload="parent.hasRun = true"/></svg:svg>`,
  ],
  ["that is a bitmap", null],
])("a costume %s shines through just where it is drawn", async (_, svg) => {
  // The bitmap case starts from a vector square too, whose picture is then replaced. The centre
  // 13, 7 differs in x and y, so mixed up axes would show.
  const { editor, errors, page, select } = await openCostumes({ default: true }, [
    ["first", svg ?? square("red"), 13, 7],
    ["second", square("red"), 10, 10],
  ]);
  if (!svg) {
    await editor.evaluate(({ vm }) => {
      const picture = new ImageData(new Uint8ClampedArray(31 * 17 * 4).fill(255), 31, 17);
      return vm.updateBitmap(0, picture, 9, 4, 1);
    });
  }
  await select("first");
  // Measures where the paint editor itself puts the first costume. A vector drawing has an item
  // with bounds; for a bitmap the box is found from the pixels.
  const drawn = await editor.evaluate(({ hooks }) => {
    const { layers } = hooks.paint.scope()!.project;
    const [item] = layers.find(({ data }) => data.isPaintingLayer)!.children;
    if (item) return item.bounds.toString();
    const raster = layers.find(({ data }) => data.isRasterLayer)!.firstChild as paper.Raster;
    const { data, width } = raster.getImageData(null!);
    const opaque = [...new Uint32Array(data.buffer).entries()].filter(([, pixel]) => pixel).map(([i]) => i);
    // In a filled rectangle the first and last opaque pixels are opposite corners. In a raster 10
    // wide, the indexes 23 and 47 give x 3, y 2, width 7 + 1 - 3 = 5 and height 4 + 1 - 2 = 3.
    const [first, last] = [opaque[0]!, opaque.at(-1)!];
    const [x, y] = [first % width, Math.floor(first / width)];
    // Has the form in which paper.js writes a rectangle, so it can be compared with the bounds of
    // the skin.
    return `{ x: ${x}, y: ${y}, width: ${(last % width) + 1 - x}, height: ${Math.floor(last / width) + 1 - y} }`;
  });
  await select("second");
  const skin = () =>
    editor.evaluate(({ hooks }) => {
      const layer = hooks.paint.scope()!.project.layers.find(({ data }) => data.za_isOnionLayer);
      return layer?.firstChild?.bounds.toString();
    });
  await expect.poll(skin).toBe(drawn);
  // The script and the onload in the prefixed svg would each have set this on the page.
  expect(await page.evaluate(() => "hasRun" in window)).toBe(false);
  expect(errors).toEqual([]);
});

test("texts are drawn anew when the project gets a font", async () => {
  const text = `<svg xmlns="${NAMESPACE}" width="90" height="20"><text y="15" font-family="Own">mmm</text></svg>`;
  const { editor, errors } = await openCostumes({ default: true }, [
    ["text", text, 10, 10],
    ["square", square("red"), 10, 10],
  ]);
  const drawn = () =>
    editor.evaluate(({ hooks }) => {
      const layer = hooks.paint.scope()!.project.layers.find(({ data }) => data.za_isOnionLayer);
      return (layer?.firstChild as paper.Raster | undefined)?.toDataURL();
    });
  await expect.poll(drawn).toBeDefined();
  const before = await drawn();
  const font = fs.readFileSync(require.resolve("@fontsource/pixelify-sans/files/pixelify-sans-latin-400-normal.woff2"));
  await editor.evaluate(
    ({ vm }, bytes) => {
      // Taken out of the storage object, createAsset would lose its this, hence the call(). The
      // bytes arrive as a plain array, since arguments are serialised on their way into the page.
      const { AssetType, createAsset } = vm.storage!;
      const asset = createAsset.call(vm.storage, AssetType.Font, "woff2", new Uint8Array(bytes), null, true);
      vm.runtime.fontManager.addCustomFont("Own", "serif", asset);
    },
    [...font],
  );
  // The same text in another font gives other pixels, though neither the costume nor the selection
  // has changed.
  await expect.poll(drawn).not.toBe(before);
  expect(errors).toEqual([]);
});
