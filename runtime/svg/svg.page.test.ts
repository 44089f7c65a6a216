/*
 * Runs the drawing and bitmap code in a real browser page and compares what comes out by size,
 * colour and pixels. One page is opened before the tests and shared by them, so what a test leaves
 * in it stays for the next. Each test hands a function to `page.evaluate`, which runs in the
 * browser and reaches the code through `stageModules`. Only plain values come back from there, and
 * the expectations are checked outside.
 */
import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { openStagePage } from "../testing/page.ts";

let page: Page;

beforeAll(async () => {
  page = await openStagePage();
});

test("a hostile drawing runs nothing and fetches nothing, as a costume and in the page", async () => {
  const requests: string[] = [];
  page.on("request", (request) => {
    // Addresses of the `data:` and `blob:` kinds are left out, as they load without the network.
    if (/^https?:/.test(request.url())) requests.push(request.url());
  });
  const result = await page.evaluate(async () => {
    const act = "document.title='hacked'";
    const text = `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="40" height="40" onload="${act}">
      <script>${act}</script><style>@import url(http://localhost:9/style.css); rect { fill: #00ff00 }</style>
      <image xlink:href="http://localhost:9/picture.png" width="40" height="40" onerror="${act}"/>
      <foreignObject width="9" height="9"><img xmlns="http://www.w3.org/1999/xhtml" src="http://localhost:9/b.png" onerror="${act}"/></foreignObject>
      <rect width="40" height="40"/></svg>`;
    const renderer = new stageModules.renderer.Renderer(document.createElement("canvas"), -240, 240, -180, 180);
    const skinId = renderer.createSVGSkin(text);
    await renderer.whenSkinReady(skinId);
    renderer.updateDrawable(renderer.createDrawable("sprite"), { skinId });
    const { color } = renderer.extractColor(240, 180);
    renderer.destroy();
    document.body.append(stageModules.svg.loadSvgString(text));
    // Events and requests start only after the insertion, so they get time to show up before the
    // title is read.
    await new Promise((resolve) => setTimeout(resolve, 300));
    return { color, title: document.title };
  });
  expect(result).toEqual({ color: { r: 0, g: 255, b: 0 }, title: "Stage" });
  expect(requests).toEqual([]);
});

test("uploads are fitted into the stage at two pixels a unit, exported costumes keep their size, old bitmaps get their text layer", async () => {
  const result = await page.evaluate(async () => {
    // `part` is the share of the width that is painted, from the left; the rest stays transparent.
    const picture = async (width: number, height: number, color: string, part = 1, type = "image/png") => {
      const canvas = new OffscreenCanvas(width, height);
      const context = canvas.getContext("2d")!;
      context.fillStyle = color;
      context.fillRect(0, 0, width * part, height);
      return new Uint8Array(await (await canvas.convertToBlob({ type })).arrayBuffer());
    };
    const read = async (bytes: Uint8Array) => {
      const image = await createImageBitmap(new Blob([bytes as BlobPart]));
      const context = new OffscreenCanvas(image.width, image.height).getContext("2d")!;
      context.drawImage(image, 0, 0);
      // Looks at row 1 only, so a file that lacks its lower rows can still give the full colour.
      const colorAt = (x: number) => [...context.getImageData(x, 1, 1, 1).data].join();
      return [image.width, image.height, colorAt(1), colorAt(image.width - 2)];
    };
    const adapter = new stageModules.svg.BitmapAdapter();
    const large = await read(await adapter.importBitmap(await picture(2000, 1000, "red"), "image/png"));
    const huge = await picture(4000, 2000, "red");
    const cut = await read(await adapter.importBitmap(huge.slice(0, huge.length / 2), "image/png"));
    const whole = await read(await adapter.importBitmap(huge, "image/png"));
    const small = await read(await adapter.importBitmap(await picture(30, 20, "red"), "image/png"));
    // The text layer is blue on its left half only. Blue at the left and red at the right show
    // that it lies over the bitmap and lets it through elsewhere.
    const old = await adapter.convertCostume(await picture(50, 40, "red"), {
      resolution: 1,
      textLayer: await picture(50, 40, "blue", 0.5),
    });
    const exported = await Promise.all(
      ["image/png", "image/jpeg"].map(async (type) => {
        // The file is marked here and once more before the import, so a second mark must do no
        // harm. Without any mark, 30 by 20 would become 60 by 40, as for `small`.
        const file = stageModules.svg.markCostumeDensity(await picture(30, 20, "red", 1, type));
        const { width, height } = await createImageBitmap(
          new Blob([(await adapter.importBitmap(stageModules.svg.markCostumeDensity(file), type)) as BlobPart]),
        );
        return [width, height];
      }),
    );
    const refused = await adapter.importBitmap(Uint8Array.of(1, 2, 3), "image/png").catch(() => "refused");
    return { large, whole, cut, small, old: [old.width, old.height, ...(await read(old.data))], exported, refused };
  });
  const red = "255,0,0,255";
  // A picture of 2000 by 1000 is limited by its width: 480 units at two pixels give 960, and 1000
  // * 0.48 gives 480.
  expect(result).toEqual({
    large: [960, 480, red, red],
    whole: [960, 480, red, red],
    cut: [960, 480, red, red],
    small: [60, 40, red, red],
    old: [100, 80, 100, 80, "0,0,255,255", red],
    exported: [
      [30, 20],
      [30, 20],
    ],
    refused: "refused",
  });
});

test("an endless line is drawn in pieces and looks as if it were whole", async () => {
  const result = await page.evaluate(async () => {
    const { completeDrawing, loadSvgImage } = stageModules.svg;
    // Lines, curves and closed shapes, one after the other, counted from where the last one ended.
    const shapes = Array.from({ length: 7000 }, (_, i) =>
      i % 3 ? `l${(i % 7) - 3} ${(i % 5) - 2}h.5v-.5` : `M${(i * 7) % 200} ${(i * 3) % 100}c2 9 7-3 9 4l-9 3v-4.25z`,
    );
    // Blanks before the first command draw nothing, but alone they bring the path to the length
    // from which it is cut.
    const blanks = " ".repeat(200_000);
    const draw = async (attributes: string) => {
      // The empty `stroke-dasharray` must not count as a dash pattern, which would keep the path
      // whole.
      const path = `<path ${attributes} fill="#0a0" stroke="#00f" stroke-dasharray="" d="${blanks}${shapes.join("")}"/>`;
      const text = `<svg xmlns="http://www.w3.org/2000/svg" width="220" height="120">${path}</svg>`;
      const drawing = completeDrawing(text)!;
      const context = new OffscreenCanvas(220, 120).getContext("2d")!;
      context.drawImage(await loadSvgImage(drawing), 0, 0);
      const lines = [...new DOMParser().parseFromString(drawing, "image/svg+xml").querySelectorAll("path")];
      // The first path keeps the fill and loses its stroke, so only those after it are pieces.
      // Lines, also those from `h`, `v` and `z`, are written as `L`, so `L` and `C` together count
      // the parts.
      const parts = lines.slice(1).map((line) => line.getAttribute("d")!.match(/[LC]/g)!.length);
      return { pixels: context.getImageData(0, 0, 220, 120).data, parts };
    };
    // An opacity other than 1 keeps the path in one piece, yet 0.999 changes the colours too
    // little to matter in the comparison.
    const [whole, cut] = [await draw('opacity="0.999"'), await draw("")];
    // Counts colour channels, not pixels: 220 * 120 * 4 = 105600 values, of which fewer than 528
    // may differ clearly, as edges can where pieces overlap.
    const isOther = cut.pixels.filter((value, i) => Math.abs(value - whole.pixels[i]!) > 64).length;
    return [whole.parts.length, cut.parts.length > 100, Math.max(...cut.parts) <= 100, isOther / cut.pixels.length];
  });
  expect(result.slice(0, 3)).toEqual([0, true, true]);
  expect(result[3]).toBeLessThan(0.005);
});
