/*
 * Measures in a running editor where the agent's button stands while the editor's parts are in
 * columns. Each test changes the page's surroundings, such as language, size or stage, and
 * compares bounding boxes. The new place comes after a layout change and a render, so most
 * expectations are polled.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../../testing/open-editor.ts";

test("the button stays beside the tabs when another language makes these anew", async () => {
  const { dispatch, page } = await openEditor({ kelvraagent: {} }, { windows: false });
  const place = () => page.getByRole("button", { name: "KelvraAgent" }).boundingBox();
  const before = await place();
  await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "de" });
  await page.getByText("Skripte").waitFor();
  // Polled before the new language is shown, the old place would match at once and prove nothing.
  await expect.poll(place).toEqual(before);
  await page.setViewportSize({ width: 1380, height: 800 });
  // The button must still follow the end of the column: 100 pixels further right, with the same
  // height and size.
  await expect.poll(place).toEqual({ ...before, x: before!.x + 100 });
});

test.each([{}, { locale: "ar" }])("the button leaves free those of a hidden stage, %j", async (look) => {
  const { editor, page, part } = await openEditor({ kelvraagent: {}, "hide-stage": {} }, { ...look, windows: false });
  await editor.evaluate(({ hooks }) => hooks.editor.layout.stageHidden.set(true));
  const isFree = async () => {
    const [button, sizes] = await Promise.all([
      page.getByTitle("KelvraAgent").boundingBox(),
      part("stage-header_stage-size-row").boundingBox(),
    ]);
    // Wholly to the right or wholly to the left, so the check serves both writing directions.
    // Edges that touch count as covered.
    return button!.x > sizes!.x + sizes!.width || button!.x + button!.width < sizes!.x;
  };
  await expect.poll(isFree).toBe(true);
  await page.locator(".za-stage-hidden").waitFor();
  // Measured again, since the first check can pass before the stage is hidden.
  await expect.poll(isFree).toBe(true);
});

test("the search field ends before the button in a narrow window", async () => {
  const { page } = await openEditor({ kelvraagent: {}, "find-bar": {}, "variable-manager": {} }, { windows: false });
  await page.setViewportSize({ width: 900, height: 700 });
  const room = async () => {
    const [button, field] = await Promise.all([
      page.getByTitle("KelvraAgent").boundingBox(),
      page.locator(".za-find-input").boundingBox(),
    ]);
    // From the field's right edge to the button's left one: 600 - 380 - 200 gives 20.
    return button!.x - field!.x - field!.width;
  };
  // The field's own margins, and the button's.
  await expect.poll(room).toBe(20);
});

test("the button stays below the menu bar when a window becomes smaller whose page is scrolled", async () => {
  const { page } = await openEditor({ kelvraagent: {} }, { windows: false });
  const height = async () => (await page.getByTitle("KelvraAgent").boundingBox())!.y;
  await page.setViewportSize({ width: 900, height: 420 });
  const before = await height();
  await page.evaluate(() => scrollTo(0, 60));
  await page.setViewportSize({ width: 880, height: 420 });
  // A poll would pass before the resize is handled, as the old height is the expected one.
  await page.evaluate(() => new Promise((done) => requestAnimationFrame(() => setTimeout(done))));
  // The scroll position is compared too, or a page that did not scroll would pass.
  expect([await page.evaluate(() => scrollY), await height()]).toEqual([60, before]);
});

test("a page that is wider than its window begins at the tabs from right to left too, with the button beside them", async () => {
  const { page, part } = await openEditor({ kelvraagent: {} }, { locale: "ar", windows: false });
  await page.setViewportSize({ width: 900, height: 700 });
  const order = async () => {
    const found = [part("stage-header_stage-size-row"), page.getByTitle("KelvraAgent"), page.getByRole("tab").first()];
    const boxes = await Promise.all(found.map((each) => each.boundingBox()));
    const edges = [...boxes.flatMap((box) => [box!.x, box!.x + box!.width]), 900];
    // Left and right edges in turn, then the window's width, may never decrease. With 10, 100, 95
    // the button would overlap the stage's buttons by 5.
    return edges.every((edge, i) => i === 0 || edge >= edges[i - 1]);
  };
  await expect.poll(order).toBe(true);
});
