/*
 * Runs the bitmap tools in a real browser page and judges them by the pixels they leave in the
 * costume. The callbacks given to `page.evaluate` run inside that page, where they reach the
 * editor through `paintPage`; only plain data comes back to be compared here. The tests share one
 * page, so what draws clears the raster first.
 */
import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { openPaintPage, toPage } from "../../testing/paint-page.ts";

let page: Page;
beforeAll(async () => {
  page = await openPaintPage("format=bitmap");
});

test("shapes are put down where they lie, without soft edges and with one opacity", async () => {
  const found = await page.evaluate(() => {
    const { paper, helpers } = paintPage;
    const put = (shape: paper.Shape, style: object) => {
      // Otherwise the area, bounds and alphas would include the shape before.
      helpers.clearRaster();
      const raster = helpers.rasterItem();
      shape.strokeScaling = false;
      Object.assign(shape, style);
      helpers.commitItemToRaster(shape, raster);
      shape.remove();
      const { data } = raster.context.getImageData(0, 0, raster.width, raster.height);
      const alphas = new Set<number>();
      let area = 0;
      // Each pixel has four bytes, and the fourth is its alpha.
      for (let i = 3; i < data.length; i += 4) {
        alphas.add(data[i]!);
        if (data[i]) area++;
      }
      return { ...helpers.opaqueBounds(raster.context), alphas: [...alphas].sort(), area };
    };
    const rectangle = () => new paper.Shape.Rectangle({ point: [100, 50], size: [80, 40], insert: false });
    // Committing divides the stroke width by the zoom, so this gives a line of 10 costume pixels
    // at whatever zoom the page has.
    const outline = { strokeWidth: 10 * paper.view.zoom, strokeColor: "rgba(255,0,0,0.5)" };
    const oval = new paper.Shape.Ellipse({ center: [300, 200], radius: [50, 20], insert: false });
    const turned = rectangle();
    turned.rotate(45);
    return {
      filled: put(rectangle(), { strokeWidth: 0, fillColor: "red" }),
      outlined: put(rectangle(), outline),
      turned: put(turned, outline),
      oval: put(oval, { strokeWidth: 0, fillColor: "rgba(0,0,255,0.5)" }),
      none: put(rectangle(), { strokeWidth: 0, fillColor: null }),
    };
  });
  // A fill without a stroke covers exactly its box: 80 × 40 = 3200 pixels.
  expect(found.filled).toEqual({ x: 100, y: 50, width: 80, height: 40, alphas: [0, 255], area: 3200 });
  // Half of the 10 pixel line lies outside the box, so it begins at 100 - 5 = 95 and is 80 + 10 =
  // 90 wide. An opacity of 0.5 becomes the alpha 128; any value besides it and 0 would be a soft
  // edge or a part painted twice.
  expect(found.outlined).toMatchObject({ x: 95, y: 45, width: 90, height: 50, alphas: [0, 128] });
  expect(found.turned.alphas).toEqual([0, 128]);
  // As much as the outline that is not turned.
  expect(found.turned.area / found.outlined.area).toBeCloseTo(1, 1);
  expect(found.oval).toMatchObject({ x: 250, y: 180, width: 100, height: 40, alphas: [0, 128] });
  expect(found.none.area).toBe(0);
});

test("the thinnest outline has no gaps, and none where the costume ends", async () => {
  const ends = await page.evaluate(() => {
    const { paper, helpers } = paintPage;
    /** Whether much is drawn, and at how many pixels it breaks off. */
    const put = (shape: paper.Shape, angle: number) => {
      helpers.clearRaster();
      const raster = helpers.rasterItem();
      shape.rotate(angle);
      // One costume pixel after the division by the zoom, which is the case that commits fill and
      // then hollow out.
      Object.assign(shape, { strokeScaling: false, strokeWidth: paper.view.zoom, strokeColor: "red" });
      helpers.commitItemToRaster(shape, raster);
      shape.remove();
      const { data, width } = raster.context.getImageData(0, 0, raster.width, raster.height);
      // Byte offsets to the pixel itself and its eight neighbours.
      const around = [-1, 0, 1].flatMap((row) => [-1, 0, 1].map((column) => 4 * (row * width + column)));
      const found = Array.from(data.keys()).filter((i) => i % 4 === 3 && data[i]);
      // The pixel counts itself, so fewer than three means it has at most one neighbour: the line
      // ends there.
      const broken = found.filter((i) => around.filter((step) => data[i + step]).length < 3);
      return [found.length > 100, broken.length];
    };
    const oval = (x: number) => new paper.Shape.Ellipse({ center: [x, 200], radius: [30, 20], insert: false });
    const rectangle = new paper.Shape.Rectangle({ point: [100.3, 50.6], size: [60, 40], insert: false });
    // The oval around 31 begins at 1, and its line reaches column 0, the very edge of the costume.
    // The one around 0 is cut in half and so has two ends.
    return [put(oval(300), 0), put(oval(300.4), 20), put(oval(31), 0), put(rectangle, 46.5), put(oval(0), 0)];
  });
  // Of the last one, half lies outside.
  expect(ends).toEqual([
    [true, 0],
    [true, 0],
    [true, 0],
    [true, 0],
    [false, 2],
  ]);
});

test("circles are even, also small ones", async () => {
  const uneven = await page.evaluate(() => {
    const { paper, helpers } = paintPage;
    const found: string[] = [];
    for (const thickness of [0, 1, 2, 3]) {
      // Odd and even diameters meet odd and even lines, since a line of odd width is drawn half a
      // pixel aside.
      for (const diameter of [5, 9, 14, 20]) {
        helpers.clearRaster();
        const raster = helpers.rasterItem();
        const circle = new paper.Shape.Ellipse({ point: [50, 50], size: [diameter, diameter], insert: false });
        const strokeWidth = thickness * paper.view.zoom;
        Object.assign(circle, { fillColor: "red", strokeColor: "red", strokeScaling: false, strokeWidth });
        helpers.commitItemToRaster(circle, raster);
        const { x, y, width, height } = helpers.opaqueBounds(raster.context);
        const { data } = raster.context.getImageData(x, y, width, height);
        const alphas = data.filter((_, i) => i % 4 === 3);
        // Read backwards, the alphas are those of the mark turned by 180 degrees, so a lopsided
        // circle differs. A diameter of 14 with a line of 3 must be 17 wide.
        const isEven = width === diameter + thickness && alphas.join() === alphas.slice().reverse().join();
        if (!isEven) found.push(`${diameter} with a line of ${thickness}`);
      }
    }
    return found;
  });
  expect(uneven).toEqual([]);
});

test("the eye dropper gives the colour under the pointer, and none outside the canvas", async () => {
  const pick = async (x: number, y: number) => {
    await page.evaluate(() => {
      const picked: (string | null)[] = [];
      // The callback cannot cross over to the test, so it collects in a global of the page, which
      // is read after the click.
      (globalThis as { picked?: unknown }).picked = picked;
      const callback = (color: string | null) => picked.push(color);
      paintPage.store.dispatch({
        type: "zorbel-paint/eye-dropper/ACTIVATE_COLOR_PICKER",
        callback,
        previousMode: null,
      });
    });
    await page.mouse.move(x, y);
    await page.mouse.down();
    await page.mouse.up();
    return page.evaluate(() => [(globalThis as { picked?: unknown }).picked, paintPage.paint.color.eyeDropper.active]);
  };
  await page.evaluate(() => {
    paintPage.helpers.clearRaster();
    paintPage.drawInto((context) => {
      context.fillStyle = "rgba(0, 128, 255, 0.5)";
      context.fillRect(460, 340, 40, 40);
    });
  });
  const inside = await toPage(page, 480, 360);
  // The middle of the square; its alpha of 128 is the 80 at the end.
  expect(await pick(inside.x, inside.y)).toEqual([["#0080ff80"], false]);
  const empty = await toPage(page, 440, 360);
  // On an empty pixel the callback does run, with null.
  expect(await pick(empty.x, empty.y)).toEqual([[null], false]);
  // Outside the canvas it is not called at all, yet the click still ends the picking.
  expect(await pick(5, 5)).toEqual([[], false]);
});
