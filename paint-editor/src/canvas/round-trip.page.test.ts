/*
 * Checks in a browser page that a costume survives its way through the editor: opened from SVG,
 * drawn on, and written out again. One set of pages is started before the tests and closed after
 * them, and both tests open a page of their own from it. What the editor hands over gathers in
 * `paintPage.reports` in order, so the tests find a version by its place in that list.
 */
import type { Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { drag, PaintPages } from "../../testing/paint-page.ts";

let pages: PaintPages;
beforeAll(async () => {
  pages = await PaintPages.start();
});
// `pages` is still undefined when the start failed; closing must not add an error of its own to
// that one.
afterAll(() => pages?.close());

/** The last version handed over, once there are as many as told. */
async function lastReport(page: Page, count: number) {
  await page.waitForFunction((wanted) => globalThis.paintPage.reports.length >= wanted, count);
  return page.evaluate(() => {
    const [isVector, image, x, y, imageId] = globalThis.paintPage.reports.at(-1)!;
    // Of a bitmap only the width and height leave the page. A vector costume comes as its text,
    // with null for the size.
    const size = typeof image === "string" ? null : [image.width, image.height];
    return { isVector, text: typeof image === "string" ? image : "", size, x, y, imageId };
  });
}

/**
 * Holds much that could shift on the way: a viewBox that begins at -7.3, 11.7 instead of zero,
 * nested transforms, a gradient, a clip, a hole by the even-odd rule and a turned text.
 */
const drawing = `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" width="200" height="160" viewBox="-7.3 11.7 200 160">
  <defs><linearGradient id="g" x1="0" x2="1"><stop stop-color="red"/><stop offset="1" stop-color="blue" stop-opacity="0.4"/></linearGradient>
  <clipPath id="c"><circle cx="120" cy="70" r="30"/></clipPath></defs>
  <g transform="rotate(7) scale(1.3)"><path d="M10.123 20.456C33 41 55.5 6 77.7 80z" fill="url(#g)" stroke="#123456" stroke-width="3.7"/>
    <g><path d="M1 100h30v20h-30zM5 105h10v10h-10z" fill-rule="evenodd"/><ellipse cx="99" cy="44" rx="20" ry="9" fill="none" stroke="green"/></g></g>
  <g clip-path="url(#c)"><rect x="90" y="40" width="60" height="60" rx="8" fill="#fa0"/></g>
  <text x="20" y="140" font-size="17" fill="purple" transform="rotate(-10 20 140)">Hello</text></svg>`;

test("a costume that is opened and stored a hundred times stays where it is", async () => {
  const page = await pages.open();
  const moved = await page.evaluate(async (image) => {
    const { paintPage } = globalThis;
    const quiet = () => new Promise((done) => setTimeout(done, 0));
    // Takes items at every depth but not the layer itself. The bounds include strokes, so a line
    // that grows wider shows up as well as one that moves.
    const places = () =>
      paintPage.paper.project
        .getItems({ match: (item: paper.Item) => item.layer?.data.isPaintingLayer && item !== item.layer })
        .map(({ className, strokeBounds: { x, y, width, height } }: paper.Item) => ({
          className,
          at: [x, y, width, height],
        }));
    let costume = { image, rotationCenterX: 61.37, rotationCenterY: 48.91 };
    let first: ReturnType<typeof places> | undefined;
    let farthest = 0;
    for (let round = 0; round < 100; round++) {
      paintPage.show({ ...costume, imageFormat: "svg", imageId: `round ${round}` });
      await quiet();
      await quiet();
      const now = places();
      first ??= now;
      // The places are compared by index below, which means something only while the same kinds of
      // items come in the same order.
      if (JSON.stringify(now.map((each) => each.className)) !== JSON.stringify(first.map((each) => each.className))) {
        throw new Error(`other items in round ${round}: ${JSON.stringify([first, now])}`);
      }
      for (const [i, { at }] of now.entries()) {
        // Measured against the first round, not the one before: a drift of 0.001 a round adds up
        // to 0.099 by the last round and fails, though no single step would.
        for (const [j, value] of at.entries()) farthest = Math.max(farthest, Math.abs(value - first[i]!.at[j]!));
      }
      // A touch, as moving something there and back.
      const count = paintPage.reports.length;
      // `count` is taken before this, so `reports[count]` is the first version that the touch
      // causes. It is read without waiting, which needs `finishReports` to hand it over before it
      // returns.
      paintPage.session.onUpdateImage();
      paintPage.session.finishReports();
      const [, text, rotationCenterX, rotationCenterY] = paintPage.reports[count]!;
      costume = { image: text as string, rotationCenterX, rotationCenterY };
    }
    return { farthest, items: first!.length };
  }, drawing);
  // With no items at all, `farthest` would stay 0 and the next check would pass for nothing.
  expect(moved.items).toBeGreaterThan(6);
  expect(moved.farthest).toBeLessThan(0.01);
});

test("a stroke becomes part of the costume, and undo and redo report the costume without and with it", async () => {
  const page = await pages.open();
  await page.evaluate(() => paintPage.session.changeMode("BRUSH"));
  await drag(page, [400, 300], [450, 350], [500, 300]);
  const drawn = await lastReport(page, 1);
  expect(drawn).toMatchObject({ isVector: true, imageId: "first" });
  // Two paths belong to the opened costume and one is the stroke, so two must be left after the
  // undo.
  expect(drawn.text.match(/<path/g)).toHaveLength(3);
  await page.evaluate(() => paintPage.session.onUndo());
  const undone = await lastReport(page, 2);
  expect(undone.text.match(/<path/g)).toHaveLength(2);
  await page.evaluate(() => paintPage.session.onRedo());
  expect(await lastReport(page, 3)).toEqual(drawn);
});
