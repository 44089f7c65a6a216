import type { Page } from "playwright-core";
import { openPage } from "#testing/page.ts";
import { costumeShown } from "./costume-shown.ts";

export { costumeShown };

/** The paint editor by itself. `options` is the address's query, such as "format=bitmap". */
export async function openPaintPage(options = ""): Promise<Page> {
  const { page } = await openPage(`paint-editor/bare-page/index.html?${options}`);
  await costumeShown(page);
  return page;
}

/** Where a point of the canvas lies in the page. */
export const toPage = (page: Page, x: number, y: number): Promise<{ x: number; y: number }> =>
  page.evaluate(
    ([x, y]) => {
      const { view } = globalThis.paintPage.paper;
      const { left, top } = view.element.getBoundingClientRect();
      const point = view.projectToView(new globalThis.paintPage.paper.Point(x!, y!));
      return { x: left + point.x, y: top + point.y };
    },
    [x, y],
  );

/**
 * Both presses come at once: on a busy machine too much time could pass between them. The second one can be a drag that
 * ends elsewhere.
 */
export async function doubleClick(page: Page, x: number, y: number, shiftKey = false, end = [x, y]): Promise<void> {
  const place = await toPage(page, x, y);
  await page.mouse.move(place.x, place.y);
  await page.evaluate(
    ({ places, shiftKey }) => {
      for (const [i, { x, y }] of places.entries()) {
        const options = { bubbles: true, cancelable: true, clientX: x, clientY: y, shiftKey };
        const event = new MouseEvent(i % 2 === 0 ? "mousedown" : "mouseup", options);
        globalThis.paintPage.paper.view.element.dispatchEvent(event);
      }
    },
    { places: [place, place, place, await toPage(page, end[0]!, end[1]!)], shiftKey },
  );
}

/** Presses at the first point of the canvas, moves through the others and lets go. */
export async function drag(page: Page, ...points: [x: number, y: number][]): Promise<void> {
  for (const [i, [x, y]] of points.entries()) {
    const place = await toPage(page, x, y);
    await page.mouse.move(place.x, place.y, { steps: i === 0 ? 1 : 8 });
    if (i === 0) await page.mouse.down();
  }
  await page.mouse.up();
}
