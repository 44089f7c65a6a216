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

/** Both presses come at once: on a busy machine too much time could pass between them. */
export async function doubleClick(page: Page, x: number, y: number, shiftKey = false): Promise<void> {
  const place = await toPage(page, x, y);
  await page.mouse.move(place.x, place.y);
  await page.evaluate(
    ({ x, y, shiftKey }) => {
      for (const type of ["mousedown", "mouseup", "mousedown", "mouseup"]) {
        const event = new MouseEvent(type, { bubbles: true, cancelable: true, clientX: x, clientY: y, shiftKey });
        globalThis.paintPage.paper.view.element.dispatchEvent(event);
      }
    },
    { ...place, shiftKey },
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
