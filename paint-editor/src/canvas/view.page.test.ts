/*
 * Drives the paint page in a browser and checks which zoom and centre the view ends up with after
 * wheel, buttons, costume changes and window changes. The tests share one page that is opened
 * once, so what one leaves behind reaches the next: several start with a click on Zoom Reset, and
 * those that resize the window give it back its size. The last test wipes canvases and therefore
 * opens a page of its own.
 */
import type { Page } from "playwright-core";
import { beforeAll, expect, test } from "vitest";
import { openPaintPage, toPage } from "../../testing/paint-page.ts";

let page: Page;
beforeAll(async () => {
  page = await openPaintPage();
});

/**
 * The centre is rounded to whole units, so that views can be compared with `toEqual` despite small
 * fractions. The zoom is left exact.
 */
const view = () =>
  page.evaluate(() => {
    const { zoom, center } = paintPage.paper.view;
    return { zoom, x: Math.round(center.x), y: Math.round(center.y) };
  });

test("the wheel zooms about the pointer and scrolls without end; the middle button moves the paper", async () => {
  await page.getByAltText("Zoom Reset").click();
  const place = await toPage(page, 600, 400);
  await page.mouse.move(place.x, place.y);
  await page.keyboard.down("Control");
  await page.mouse.wheel(0, -100);
  await page.keyboard.up("Control");
  // The page may handle the wheel after the call has returned, so the test waits until the zoom
  // leaves the 0.5 that the reset gave it.
  await page.waitForFunction(() => paintPage.paper.view.zoom !== 0.5);
  expect((await view()).zoom).toBeCloseTo(0.7);
  const after = await toPage(page, 600, 400);
  // With a precision of 0 the point may be off by less than half a pixel.
  expect([after.x, after.y]).toEqual([expect.closeTo(place.x, 0), expect.closeTo(place.y, 0)]);

  const before = await view();
  // At a zoom of 0.7 these 4200 pixels are 6000 units. The workspace reaches only 1000 units from
  // its centre, so the view gets past 5000 only if the workspace follows it.
  for (let i = 0; i < 12; i++) await page.mouse.wheel(0, 350);
  await page.waitForFunction((y) => paintPage.paper.view.center.y > y + 5000, before.y);

  const scrolled = await view();
  await page.mouse.down({ button: "middle" });
  await page.mouse.move(place.x + 70, place.y);
  await page.mouse.up({ button: "middle" });
  // The paper goes with the pointer, so the centre goes the other way: 70 pixels at a zoom of 0.7
  // are 100 units.
  expect(await view()).toEqual({ ...scrolled, x: scrolled.x - 100 });
  await page.getByAltText("Zoom Reset").click();
  expect(await view()).toEqual({ zoom: 0.5, x: 480, y: 360 });
});

test("the outline of what lies under the pointer is as thin as before when the wheel zooms", async () => {
  const place = await toPage(page, 430, 340);
  await page.mouse.move(place.x, place.y);
  // Stroke widths are in units of the drawing. Times the zoom, they give the width on the screen.
  const width = () =>
    page.evaluate(() => paintPage.helpers.guideLayer().lastChild!.strokeWidth * paintPage.paper.view.zoom);
  expect(await width()).toBeCloseTo(1);
  await page.keyboard.down("Control");
  await page.mouse.wheel(0, -500);
  await page.keyboard.up("Control");
  await page.waitForFunction(() => paintPage.paper.view.zoom !== 0.5);
  expect(await width()).toBeCloseTo(1);
});

test("each sprite has a zoom of its own", async () => {
  // Views are kept by `zoomLevelId`, so costumes with different `imageId`s share one if they have
  // the same id there.
  const show = async (zoomLevelId: string, imageId: string, artBoard = { width: 480, height: 360 }) => {
    await page.evaluate((costume) => paintPage.show(costume), { zoomLevelId, imageId, artBoard });
    await page.evaluate(() => paintPage.whenOpen());
    return view();
  };
  await page.getByAltText("Zoom Reset").click();
  await page.getByAltText("Zoom In").click();
  const mine = await view();
  expect(mine.zoom).toBe(1);
  expect(await show("sprite", "second costume")).toEqual(mine);
  const fitted = await show("another", "third");
  // A sprite that has not been shown before gets a view of its own instead of taking over the last
  // one.
  expect(fitted).not.toEqual(mine);
  expect(await show("sprite", "first")).toEqual(mine);
  // One that is left before its costume is there gets its zoom the next time.
  await page.evaluate(async () => {
    paintPage.show({ zoomLevelId: "hurried", imageId: "fourth" });
    // One turn lets the first call get under way, but nothing waits for its costume to open before
    // the second call.
    await Promise.resolve();
    paintPage.show({ zoomLevelId: "sprite", imageId: "fifth" });
    await paintPage.whenOpen();
  });
  expect(await view()).toEqual(mine);
  // Had the interrupted visit stored the view that was on the screen then, this would equal
  // `mine`.
  expect(await show("hurried", "sixth")).toEqual(fitted);
  // A costume that needs a larger art board has the same view of its middle.
  expect(await show("sprite", "large", { width: 600, height: 500 })).toEqual({
    ...mine,
    x: mine.x + 120,
    y: mine.y + 140,
  });
  expect(await show("hurried", "seventh")).toEqual(fitted);
  await show("sprite", "first");
});

test("scrolling goes on from where a sprite's view was left", async () => {
  const show = async (zoomLevelId: string) => {
    await page.evaluate((id) => paintPage.show({ zoomLevelId: id, imageId: `of ${id}` }), zoomLevelId);
    await page.evaluate(() => paintPage.whenOpen());
    await page.mouse.move(600, 400);
  };
  await show("far");
  await page.getByAltText("Zoom Reset").click();
  await page.mouse.move(600, 400);
  // 3200 pixels at a zoom of 0.5 are 6400 units, enough to pass 5000.
  for (let i = 0; i < 8; i++) await page.mouse.wheel(0, 400);
  await page.waitForFunction(() => paintPage.paper.view.center.y > 5000);
  const far = await view();
  await show("near");
  // The reset also puts the workspace back around the art board. Unless it moves again with the
  // other sprite's view, the next scroll would pull that view's centre back to the bounds near the
  // art board.
  await page.getByAltText("Zoom Reset").click();
  await show("far");
  await page.mouse.wheel(0, 50);
  await page.waitForFunction((y) => Math.round(paintPage.paper.view.center.y) !== y, far.y);
  // 50 pixels at a zoom of 0.5 are 100 units.
  expect(await view()).toEqual({ ...far, y: far.y + 100 });
  await page.getByAltText("Zoom Reset").click();
});

test("what is in the middle stays there when the window changes, and all of it is drawn", async () => {
  await page.getByAltText("Zoom Reset").click();
  const before = await view();
  const { width, height } = page.viewportSize()!;
  const missingWidth = () =>
    page.evaluate(() => {
      const { element, viewSize } = paintPage.paper.view;
      return Math.round(element.getBoundingClientRect().width) - viewSize.width;
    });
  const isCovered = () =>
    page.evaluate(() => {
      const { element } = paintPage.paper.view;
      // A pixel close to the lower right corner is the last to be covered when the canvas grows.
      // It is opaque only if the background was drawn that far.
      const corner = element.getContext("2d")!.getImageData(element.width - 2, element.height - 2, 1, 1);
      return corner.data[3] === 255;
    });
  // The window shrinks and then grows back, which tests both directions and leaves the page as it
  // was.
  for (const size of [
    { width: 800, height: 600 },
    { width, height },
  ]) {
    await page.setViewportSize(size);
    await expect.poll(missingWidth).toBe(0);
    await expect.poll(isCovered).toBe(true);
    expect(await view()).toEqual(before);
  }
});

test("a sprite's view keeps its middle while the window changes beside another sprite", async () => {
  const { width, height } = page.viewportSize()!;
  const show = async (zoomLevelId: string) => {
    await page.evaluate((id) => paintPage.show({ zoomLevelId: id, imageId: `drawing of ${id}` }), zoomLevelId);
    await page.evaluate(() => paintPage.whenOpen());
  };
  await show("waiting");
  await page.getByAltText("Zoom Reset").click();
  const before = await view();
  await show("shown");
  // The view of the waiting sprite was left at the old size, so its centre has to hold for a
  // window that is 300 by 200 pixels smaller.
  await page.setViewportSize({ width: width - 300, height: height - 200 });
  await show("waiting");
  expect(await view()).toEqual(before);
  await page.setViewportSize({ width, height });
});

test("on a screen with smaller pixels all of them are drawn", async () => {
  const { width, height } = page.viewportSize()!;
  // Pixels of the canvas for each pixel of the page.
  const density = () =>
    page.evaluate(() => {
      const { element, viewSize } = paintPage.paper.view;
      return element.width / viewSize.width;
    });
  for (const ratio of [2, 1]) {
    // The browser can't be made to tell of another screen. Here the element changes its size with it.
    await page.evaluate((value) => Object.defineProperty(window, "devicePixelRatio", { value, writable: true }), ratio);
    // The width differs in each round, 10 pixels less for a ratio of 2 and the full width for 1,
    // so that the window really changes its size both times.
    await page.setViewportSize({ width: width - 10 * (ratio - 1), height });
    await expect.poll(density).toBe(ratio);
  }
});

test("the drawing is shown again when the browser has lost the pixels of its canvases", async () => {
  const page = await openPaintPage();
  const [before, after] = await page.evaluate(() => {
    const { project, view } = paintPage.paper;
    // Draws what is still pending, so that the first picture is complete.
    view.update();
    const before = view.element.toDataURL();
    // Layers can hold pixels in buffers of their own. These are wiped too, or the drawing could
    // come back from them without being drawn anew.
    const buffers = project.layers.map(
      (layer) => (layer as unknown as { _buffer?: { canvas?: OffscreenCanvas } })._buffer,
    );
    for (const canvas of [view.element, ...buffers.map((buffer) => buffer?.canvas)]) {
      const context = canvas?.getContext("2d") as CanvasRenderingContext2D | undefined;
      context?.save();
      // Without a transform the rectangle counts in canvas pixels from the corner. Saving and
      // restoring around it means that only the pixels are lost.
      context?.resetTransform();
      context?.clearRect(0, 0, 5000, 5000);
      context?.restore();
    }
    view.element.dispatchEvent(new Event("contextrestored"));
    // Read in the same turn as the event, so the drawing has to be back by the time the listeners
    // return.
    return [before, view.element.toDataURL()];
  });
  expect(after).toBe(before);
});
