/*
 * Checks that the pictures which stand in for parts of a drawing during a drag look like the
 * drawing itself. The tests build shapes, drag with the mouse, and compare while the button is
 * still down, since the pictures are in use only then. A comparison draws the view twice: as it is
 * shown, and with the library's own way of drawing the layer.
 */
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { openPaintPage, toPage } from "../../testing/paint-page.ts";

async function move(page: Page, x: number, y: number): Promise<void> {
  const place = await toPage(page, x, y);
  await page.mouse.move(place.x, place.y, { steps: 3 });
}

/** How far a pixel is from what it is when the whole drawing is drawn, and whether pictures are shown at all. */
const compare = (page: Page) =>
  page.evaluate(() => {
    const { project, view } = paintPage.paper;
    const read = () => {
      // `update` draws only a view that is marked as changed. Without the mark the second reading
      // would return the pixels of the first.
      (view as unknown as { _changed(): void })._changed();
      view.update();
      const { width, height } = view.element;
      return view.element.getContext("2d")!.getImageData(0, 0, width, height).data;
    };
    const shown = read();
    const layer = project.activeLayer as unknown as { _draw?: unknown };
    // A `_draw` on the layer itself hides the one of its prototype. Deleting it makes the library
    // draw every item, and putting it back lets the drag go on with its pictures.
    const own = layer._draw;
    const isFromPictures = Object.hasOwn(layer, "_draw");
    delete layer._draw;
    const whole = read();
    layer._draw = own;
    return {
      isFromPictures,
      farthest: shown.reduce((most, value, i) => Math.max(most, Math.abs(value - whole[i]!)), 0),
    };
  });

test("what lies around a dragged shape looks as it does when all is drawn", async () => {
  const page = await openPaintPage();
  await page.evaluate(() => {
    const { Group, Path, PointText, project } = paintPage.paper;
    project.activeLayer.removeChildren();
    const circle = (x: number, fillColor: string, opacity: number) =>
      new Path.Circle({ center: [x, 300], radius: 90, fillColor, strokeColor: "black", strokeWidth: 5, opacity });
    circle(200, "red", 0.5);
    circle(260, "blue", 0.7);
    circle(330, "green", 1);
    new Group({ children: [circle(400, "orange", 0.6), circle(450, "purple", 1)], opacity: 0.5 });
    new PointText({ point: [300, 300], content: "word", fontSize: 80, fillColor: "white" }).rotate(20);
    new Group({ children: [circle(560, "black", 1), circle(600, "teal", 1)], clipped: true });
  });
  // This point is 70 below the middle of the green circle, within its radius of 90, but about 99
  // from the middles of the blue and orange ones. So the press takes the green circle, which has
  // neighbours both below and above it.
  await move(page, 330, 370);
  await page.mouse.down();
  for (const y of [400, 340]) {
    await move(page, 350, y);
    const { farthest, isFromPictures } = await compare(page);
    expect(isFromPictures).toBe(true);
    // The difference is that of the worst single colour or alpha value, out of 255: 120 against
    // 117 gives 3 and passes.
    expect(farthest).toBeLessThan(4);
    // The view can change in the middle of a drag.
    await page.evaluate(() => paintPage.paper.view.scale(1.5));
    // The scaling adds up over the rounds, to 1.5 and then 2.25, and `move` asks for the place on
    // the page anew each time.
    expect((await compare(page)).farthest).toBeLessThan(4);
  }
  await page.mouse.up();
  expect((await compare(page)).isFromPictures).toBe(false);
});

test("a part of a shape with a hole is shown where it is dragged", async () => {
  const page = await openPaintPage();
  await page.evaluate(() => {
    const { CompoundPath, Path, project } = paintPage.paper;
    project.activeLayer.removeChildren();
    const children = [90, 40].map((radius) => new Path.Circle({ center: [480, 360], radius }));
    new CompoundPath({ children, fillColor: "red", fillRule: "evenodd" } as object);
    paintPage.store.dispatch({ type: "zorbel-paint/modes/CHANGE_MODE", mode: "RESHAPE" });
  });
  // Lies 60 from the middle, between the radii 40 and 90, so the click meets the filled ring and
  // not the hole.
  await move(page, 480, 300);
  await page.mouse.down();
  await page.mouse.up();
  // Exactly 40 to the right of the middle, on the edge of the hole: the drag takes hold of the
  // inner circle, a child of the compound path.
  await move(page, 520, 360);
  await page.mouse.down();
  await move(page, 540, 380);
  const { farthest, isFromPictures } = await compare(page);
  expect(isFromPictures).toBe(true);
  expect(farthest).toBeLessThan(4);
  await page.mouse.up();
});
