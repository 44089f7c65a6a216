/*
 * Drives the paint page in a browser with mouse, keyboard, touch and pen input, then checks pixels
 * of the bitmap and the number of undo steps. The tests share one page, and before each of them a
 * blank costume is shown and the zoom, fill and brush size are set back. Other settings, such as
 * whether shapes are filled, carry over from test to test, so a test that depends on one has to
 * set it. Points are given in pixels of the costume and turned into places on the page by the
 * helpers.
 */
import type { Page } from "playwright-core";
import { beforeAll, beforeEach, expect, test } from "vitest";
import { drag, openPaintPage, toPage } from "../../../testing/paint-page.ts";

let page: Page;
beforeAll(async () => {
  page = await openPaintPage("format=bitmap");
});

let costumes = 0;
// The counter gives each test a costume with an imageId of its own. The costume is handed over as
// an argument because the callback runs in the browser and can't see variables of the test.
beforeEach(async () => {
  const blank = await page.evaluate(() => paintPage.helpers.makeCanvas().toDataURL());
  const costume = { image: blank, imageId: `bitmap ${costumes++}`, rotationCenterX: 480, rotationCenterY: 360 };
  await page.evaluate((shown) => paintPage.show({ ...shown, imageFormat: "png" }), costume);
  await page.evaluate(() => paintPage.whenOpen());
  await page.getByAltText("Zoom Reset").click();
  // The fill tool goes on with the gradient that was chosen last.
  await dispatch("fill-style/CHANGE_FILL_GRADIENT_TYPE", { gradientType: "SOLID" });
  await dispatch("fill-style/CHANGE_FILL_COLOR", { color: "#ff0000" });
  // Many points below are chosen for this width: a stroke along y = 300 reaches about 10 pixels up
  // and down.
  await dispatch("brush-mode/CHANGE_BIT_BRUSH_SIZE", { brushSize: 20 });
});

const dispatch = (type: string, values: object = {}) =>
  page.evaluate((action) => paintPage.store.dispatch(action as never), { type: `zorbel-paint/${type}`, ...values });
const choose = (mode: string) => dispatch("modes/CHANGE_MODE", { mode });
/**
 * The stack holds one entry before anything is drawn, so a costume without edits counts 0 steps.
 */
const steps = () => page.evaluate(() => paintPage.paint.undo.stack.length - 1);
/** Colours of the costume, with what floats above it. */
const colors = (...points: [x: number, y: number][]) =>
  page.evaluate((places) => {
    const context = paintPage.helpers.bitmapWithSelection().getContext("2d")!;
    // Padding keeps each byte at two digits, so a pixel gives eight: red at alpha 128 reads
    // "ff000080", and a zero byte "00".
    const hex = (byte: number) => byte.toString(16).padStart(2, "0");
    return places.map(([x, y]) => [...context.getImageData(x!, y!, 1, 1).data].map(hex).join(""));
  }, points);
const RED = "ff0000ff";
const CLEAR = "00000000";

test("a half-transparent stroke keeps one opacity where it crosses itself, and the eraser leaves nothing", async () => {
  await dispatch("fill-style/CHANGE_FILL_COLOR", { color: "#ff000080" });
  await choose("BIT_BRUSH");
  // The last leg runs down x = 400 and crosses the first at 400, 300. If the stroke built up its
  // own opacity, alpha there would be near c0 instead of 80.
  await drag(page, [300, 300], [500, 300], [400, 200], [400, 400]);
  expect(await colors([320, 300], [400, 300], [400, 390], [600, 300])).toEqual([
    "ff000080",
    "ff000080",
    "ff000080",
    CLEAR,
  ]);
  await dispatch("eraser-mode/CHANGE_BIT_ERASER_SIZE", { eraserSize: 10 });
  await choose("BIT_ERASER");
  await drag(page, [350, 300], [450, 300]);
  // The eraser reaches about 5 pixels from y = 300, so the point at y = 312, painted by the
  // downward leg, keeps its colour.
  expect(await colors([400, 300], [400, 312])).toEqual([CLEAR, "ff000080"]);
  expect(await steps()).toBe(2);
});

test("the thinnest brush and line paint the pixel that is clicked", async () => {
  await dispatch("brush-mode/CHANGE_BIT_BRUSH_SIZE", { brushSize: 1 });
  for (let i = 0; i < 4; i++) await page.getByAltText("Zoom In").click();
  for (const [mode, x] of [
    ["BIT_BRUSH", 480],
    ["BIT_LINE", 490],
  ] as const) {
    await choose(mode);
    // The half aims at the middle of the pixel, away from its borders, so the neighbour up and to
    // the left must stay clear.
    await drag(page, [x + 0.5, 360.5]);
    expect(await colors([x, 360], [x - 1, 359])).toEqual([RED, CLEAR]);
  }
});

test("the line tool leaves the last line alone", async () => {
  await choose("BIT_LINE");
  // The pointer goes down to 300, 500 before it reaches 500, 300. The line shown on the way passes
  // through 300, 400, which has to be clear once the final line is drawn.
  await drag(page, [300, 300], [300, 500], [500, 300]);
  expect(await colors([400, 300], [300, 400], [309, 300])).toEqual([RED, CLEAR, RED]);
});

test("a click with another button does not end a stroke", async () => {
  await choose("BIT_BRUSH");
  const [start, end] = [await toPage(page, 300, 300), await toPage(page, 500, 300)];
  await page.mouse.move(start.x, start.y);
  await page.mouse.down();
  // The right button goes down and up while the left one is still held. If that release ended the
  // stroke, 400, 300 and 500, 300 would stay clear.
  await page.mouse.click(start.x, start.y, { button: "right" });
  await page.mouse.move(end.x, end.y);
  await page.mouse.up();
  expect(await colors([300, 300], [400, 300], [500, 300])).toEqual([RED, RED, RED]);
  expect(await steps()).toBe(1);
});

/** Another tool is chosen, as with another finger, before the pointer is let go. */
async function dragUntilBrush(from: [x: number, y: number], to: [x: number, y: number]): Promise<void> {
  const [start, end] = [await toPage(page, ...from), await toPage(page, ...to)];
  await page.mouse.move(start.x, start.y);
  await page.mouse.down();
  await page.mouse.move(end.x, end.y, { steps: 4 });
  // The change falls between press and release, so the tool that began the drag has to settle its
  // work when it is deactivated.
  await choose("BIT_BRUSH");
  await page.mouse.up();
}

test("what the eraser has taken is an edit, also when another tool ends its stroke", async () => {
  await choose("BIT_BRUSH");
  await drag(page, [300, 300], [500, 300]);
  await choose("BIT_ERASER");
  await dragUntilBrush([350, 300], [450, 300]);
  // One step is the brush stroke, the other the erasing that was cut short.
  expect([await colors([400, 300]), await steps()]).toEqual([[CLEAR], 2]);
});

test.each(["BIT_RECT", "BIT_SELECT", "BIT_TEXT"])(
  "another tool leaves nothing floating that %s was stretching",
  async (mode) => {
    // BIT_SELECT starts with a rectangle too, so that its selection box has something to pick up.
    await choose(mode === "BIT_TEXT" ? mode : "BIT_RECT");
    await drag(page, [300, 300], [400, 400]);
    if (mode === "BIT_TEXT") {
      await page.keyboard.type("Hello");
      await drag(page, [800, 600]);
    }
    if (mode === "BIT_SELECT") {
      await choose(mode);
      // The box leaves 20 pixels around the rectangle on each side and so encloses it whole.
      await drag(page, [280, 280], [420, 420]);
    }
    // The bottom right corner of the selection is where the stretching drag takes hold. It comes
    // back as two plain numbers, since results of evaluate are serialized on their way out of the
    // browser.
    const corner = await page.evaluate(() => {
      const { x, y } = paintPage.paint.selectedItems[0]!.bounds.bottomRight;
      return [x, y] as [number, number];
    });
    const before = await steps();
    await dragUntilBrush(corner, [corner[0] + 60, corner[1] + 60]);
    const floating = () => page.evaluate(() => paintPage.helpers.paintingLayer().children.length);
    // The stretched item must have left the painting layer, and stretching it and putting it down
    // count as one step together.
    expect([await floating(), await steps()]).toEqual([0, before + 1]);
  },
);

test("a shape that another tool keeps from being finished is not drawn", async () => {
  await choose("BIT_RECT");
  await dragUntilBrush([300, 300], [400, 400]);
  // Unlike a stretched shape, one that is still being drawn is removed on deactivation, so there
  // is neither a pixel nor a step.
  expect([await colors([350, 350]), await steps()]).toEqual([[CLEAR], 0]);
});

test("a finger that is lifted leaves nothing but its stroke", async () => {
  await choose("BIT_ERASER");
  const place = await toPage(page, 400, 300);
  // Touches go through the browser's debugging protocol, where press and lift can be sent
  // separately.
  const client = await page.context().newCDPSession(page);
  const touch = (type: "touchStart" | "touchEnd", touchPoints: { x: number; y: number }[]) =>
    client.send("Input.dispatchTouchEvent", { type, touchPoints });
  await touch("touchStart", [place]);
  await touch("touchEnd", []);
  // Polling allows for the edit being recorded only after the touch event has been sent.
  await expect.poll(steps).toBe(1);
  // Stamp tools put their preview of the mark into the guide layer, where it would remain if a
  // lifted finger were treated like a mouse that still hovers.
  expect(await page.evaluate(() => paintPage.helpers.guideLayer().children.length)).toBe(0);
});

test.each([1, 2])("a stroke follows the finger that began it, also when finger %d is lifted first", async (lifted) => {
  await choose("BIT_BRUSH");
  const client = await page.context().newCDPSession(page);
  const touch = async (type: "touchStart" | "touchMove" | "touchEnd", id: number, x: number, y: number) => {
    const touchPoints = [{ id, ...(await toPage(page, x, y)) }];
    await client.send("Input.dispatchTouchEvent", { type, touchPoints });
  };
  await touch("touchStart", 1, 200, 300);
  await touch("touchMove", 1, 300, 300);
  await touch("touchStart", 2, 600, 500);
  await touch("touchMove", 1, 400, 300);
  if (lifted === 1) await touch("touchEnd", 1, 400, 300);
  else await touch("touchEnd", 2, 600, 500);
  // Gives the other finger: 3 - 1 = 2 and 3 - 2 = 1.
  const rest = 3 - lifted;
  await touch("touchMove", rest, 400, 500);
  await touch("touchEnd", rest, 400, 500);
  await expect.poll(steps).toBe(1);
  // The point 500, 400 lies halfway between 400, 300 and the second finger at 600, 500, so it
  // would be red if the stroke jumped across. The point 400, 400 is on the way down to 400, 500,
  // which counts only when finger 1 is the one that remains.
  const isDrawn = (await colors([250, 300], [390, 300], [500, 400], [400, 400])).map((color) => color === RED);
  expect(isDrawn).toEqual([true, true, false, lifted === 2]);
});

test("a hand that rests beside the canvas, or on it while a pen draws, changes nothing in a stroke", async () => {
  await choose("BIT_BRUSH");
  const client = await page.context().newCDPSession(page);
  const finger = async (type: "touchStart" | "touchMove" | "touchEnd", id: number, place: { x: number; y: number }) =>
    client.send("Input.dispatchTouchEvent", { type, touchPoints: [{ id, ...place }] });
  // These are pixels of the page, not of the costume, and lie outside the canvas.
  const beside = { x: 5, y: 5 };
  await finger("touchStart", 1, await toPage(page, 200, 300));
  await finger("touchMove", 1, await toPage(page, 300, 300));
  await finger("touchStart", 2, beside);
  await finger("touchEnd", 2, beside);
  // Finger 1 goes on from x = 300 after the other has come and gone, and the red at 450, 300
  // proves that its stroke was not ended.
  await finger("touchMove", 1, await toPage(page, 500, 300));
  await finger("touchEnd", 1, await toPage(page, 500, 300));

  const pen = async (type: "mousePressed" | "mouseMoved" | "mouseReleased", x: number) =>
    client.send("Input.dispatchMouseEvent", {
      type,
      ...(await toPage(page, x, 400)),
      button: "left",
      buttons: 1,
      pointerType: "pen",
    });
  await pen("mousePressed", 200);
  await pen("mouseMoved", 300);
  const palm = await toPage(page, 600, 600);
  await finger("touchStart", 1, palm);
  await finger("touchEnd", 1, palm);
  await pen("mouseMoved", 500);
  await pen("mouseReleased", 500);
  await expect.poll(steps).toBe(2);
  // The last point is where the palm touched, and it must not carry a mark.
  expect(await colors([450, 300], [450, 400], [600, 600])).toEqual([RED, RED, CLEAR]);
});

test("an oval can be given another colour and be moved until the next click", async () => {
  await choose("BIT_OVAL");
  await drag(page, [300, 300], [400, 400]);
  await dispatch("fill-style/CHANGE_FILL_COLOR", { color: "#0000ff" });
  // The drag begins inside the oval and moves it 200 pixels to the right, so its box then runs
  // from 500 to 600.
  await drag(page, [350, 350], [550, 350]);
  expect(await colors([350, 350], [550, 350])).toEqual([CLEAR, "0000ffff"]);
  // The press on an empty spot puts the oval down. The new shape is 1 by 0 pixels, an area of 0
  // that is below the tool's minimum, so it is dropped.
  await drag(page, [400, 500], [401, 500]);
  // The point 505, 305 is in the corner of the box, which an oval doesn't reach.
  expect(await colors([550, 350], [505, 305])).toEqual(["0000ffff", CLEAR]);
  await dispatch("fill-style/CHANGE_FILL_COLOR", { color: "#00ff00" });
  expect(await colors([550, 350])).toEqual(["0000ffff"]);
  // Put down by another tool, it is no longer what "Delete" means.
  await drag(page, [300, 300], [400, 400]);
  await choose("BIT_SELECT");
  await page.getByText("Delete").click();
  // The first oval is gone as well, so "Delete" emptied the costume instead of removing one
  // selected shape.
  expect(await colors([350, 350], [550, 350])).toEqual([CLEAR, CLEAR]);
});

test("a gradient turns with its shape", async () => {
  await dispatch("fill-style/CHANGE_FILL_COLOR_2", { color: "#0000ff" });
  await dispatch("fill-style/CHANGE_FILL_GRADIENT_TYPE", { gradientType: "VERTICAL" });
  await choose("BIT_OVAL");
  await drag(page, [400, 300], [500, 400]);
  // Finds the rotation handle by its data and takes a point 4 units above its lower edge, so that
  // the press lands on it.
  const handle = await page.evaluate(() => {
    const [{ bounds }] = paintPage.paper.project.getItems({ match: ({ data }: paper.Item) => data.isRotHandle });
    return bounds.bottomCenter.y - 4;
  });
  // Its upper end is at the right then.
  await drag(page, [450, handle], [350, 352]);
  // Red fades over 100 pixels, so 10 pixels from its end about 90% is left: 0.9 * 255 is near 230,
  // or e6. At the far end it is near 19.
  const isRed = async () => (await colors([410, 350], [490, 350])).map((color) => color.startsWith("e"));
  expect(await isRed()).toEqual([false, true]);
  // Choosing the brush draws the oval into the bitmap, where the gradient must keep its turn.
  await choose("BIT_BRUSH");
  expect(await isRed()).toEqual([false, true]);
});

test("an outline is as wide as the brush, at every zoom", async () => {
  await dispatch("fill-bitmap-shapes/SET_FILLED", { filled: false });
  await choose("BIT_RECT");
  await drag(page, [300, 300], [500, 400]);
  // Where exactly it lies depends on where a pixel of the screen begins.
  const expectOutline = async (y: number) => {
    // Takes 40 pixels downwards from y - 20. An outline of 20 centred on y starts at y - 10, which
    // is index 10, and a precision of -1 accepts anything less than 5 away from that.
    const across = await colors(...Array.from({ length: 40 }, (_, i) => [400, y - 20 + i] as [number, number]));
    expect(across.filter((color) => color === RED)).toHaveLength(20);
    expect(across.indexOf(RED)).toBeCloseTo(10, -1);
  };
  await page.keyboard.press("Control+c");
  await page.getByAltText("Zoom In").click();
  await choose("BIT_BRUSH");
  await expectOutline(300);
  await drag(page, [600, 300], [650, 300]);
  await page.getByAltText("Zoom Reset").click();
  await page.keyboard.press("Control+z");
  await expectOutline(300);
  await page.keyboard.press("Control+v");
  await page.waitForFunction(() => paintPage.paint.selectedItems.length === 1);
  // The press is in the middle of the pasted rectangle, which lies 10 pixels right of and below
  // the copied one. Its upper edge goes from 310 to 310 + 190 = 500.
  await drag(page, [410, 360], [400, 550]);
  await expectOutline(500);
});

test.each(["BIT_RECT", "BIT_OVAL"])("an outline of an odd width is no wider (%s)", async (mode) => {
  await dispatch("fill-bitmap-shapes/SET_FILLED", { filled: false });
  await dispatch("brush-mode/CHANGE_BIT_BRUSH_SIZE", { brushSize: 3 });
  await choose(mode);
  await drag(page, [300, 300], [400, 400]);
  // The row at y = 350 crosses the left side only. Centred on x = 300, a width of 3 would span
  // 298.5 to 301.5 and touch four pixels, where three are wanted.
  const across = await colors(...Array.from({ length: 20 }, (_, i) => [290 + i, 350] as [number, number]));
  expect(across.filter((color) => color === RED)).toHaveLength(3);
});

test("filling takes the region, with Shift the colour everywhere, and a gradient spans what it fills", async () => {
  await choose("BIT_RECT");
  // The outline tests turn this off on the shared page, and beforeEach doesn't turn it on again.
  await dispatch("fill-bitmap-shapes/SET_FILLED", { filled: true });
  await drag(page, [300, 300], [400, 400]);
  await drag(page, [500, 300], [600, 400]);
  // Must come before the new colour: the second rectangle floats until the tool changes and would
  // turn blue too.
  await choose("BIT_FILL");
  await dispatch("fill-style/CHANGE_FILL_COLOR", { color: "#0000ff" });
  await drag(page, [350, 350], [351, 350]);
  expect(await colors([310, 310], [510, 310], [450, 350])).toEqual(["0000ffff", RED, CLEAR]);
  await dispatch("fill-style/CHANGE_FILL_COLOR", { color: "#000000" });
  await dispatch("fill-style/CHANGE_FILL_COLOR_2", { color: "#ffffff" });
  await dispatch("fill-style/CHANGE_FILL_GRADIENT_TYPE", { gradientType: "HORIZONTAL" });
  const before = await steps();
  await drag(page, [550, 350], [590, 350]);
  const [left, right] = await colors([500, 350], [599, 350]);
  // Black begins at the left edge of the rectangle and white ends at its right, though the press
  // was in the middle. The drag across it adds a single step.
  expect([left!.slice(0, 1), right!.slice(0, 1), await steps()]).toEqual(["0", "f", before + 1]);
  await dispatch("fill-style/CLEAR_FILL_GRADIENT");
  await dispatch("fill-style/CHANGE_FILL_COLOR", { color: "#00ff00" });
  await page.keyboard.down("Shift");
  await drag(page, [450, 450], [450, 450]);
  await page.keyboard.up("Shift");
  expect(await colors([10, 10], [350, 350])).toEqual(["00ff00ff", "0000ffff"]);
});

test("pressing again fills no more than before, also beside a gradient that begins with the colour", async () => {
  const setFill = async (gradientType: string, color: string) => {
    await dispatch("fill-style/CHANGE_FILL_GRADIENT_TYPE", { gradientType });
    await dispatch("fill-style/CHANGE_FILL_COLOR", { color });
  };
  await choose("BIT_FILL");
  await setFill("SOLID", "#ff0000");
  await drag(page, [100, 100], [100, 100]);
  await choose("BIT_RECT");
  await dispatch("fill-style/CHANGE_FILL_COLOR", { color: "#0000ff" });
  await drag(page, [300, 300], [500, 400]);
  await choose("BIT_FILL");
  await setFill("HORIZONTAL", "#ff0000");
  await dispatch("fill-style/CHANGE_FILL_COLOR_2", { color: "#0000ff" });
  const middle = await toPage(page, 400, 350);
  // The second press lands on the gradient made by the first. Its left end is as red as the
  // surroundings, and the fill must not spill out there.
  await page.mouse.dblclick(middle.x, middle.y);
  const filled = await colors([100, 100], [490, 350]);
  expect(filled[0]).toBe(RED);
  await setFill("SOLID", "#ff0000");
  // Now the red around the rectangle is filled with red again, which must not eat into the red end
  // of the gradient.
  await drag(page, [100, 100], [100, 100]);
  expect(await colors([100, 100], [490, 350])).toEqual(filled);
  // Makes sure that the comparison above was not between two places that are both red.
  expect(filled[1]).not.toBe(RED);
  // A canvas keeps such a colour only nearly.
  await setFill("SOLID", "#9966ff13");
  const before = await steps();
  for (let i = 0; i < 2; i++) await drag(page, [100, 100], [102, 100]);
  // Canvas pixels are commonly stored multiplied by alpha: 153 at alpha 19 becomes 11 and reads
  // back as about 148. The second press must still count the region as filled and add no step.
  expect(await steps()).toBe(before + 1);
});
