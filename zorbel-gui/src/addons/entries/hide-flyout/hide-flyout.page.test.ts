/*
 * Measures how much of the block palette is seen beside the categories, and checks which moves,
 * clicks, keys, touches and settings bring it in or send it away. `open` adds helpers that count
 * from the edge where the categories stand, so the same steps work in both writing directions. A
 * change is polled for, because the palette takes time to move. That it stays can only be checked
 * after a pause.
 */
import { expect, test } from "vitest";
import { openScripts } from "../../testing/open-scripts.ts";

const SCRIPT = '<block type="looks_hide" id="one" x="400" y="200"/>';

type Settings = Parameters<typeof openScripts>[1][string];

/**
 * The short speed keeps the waits brief. A test's own settings are spread after it and win.
 */
async function open(settings: Settings, look: Parameters<typeof openScripts>[2] = {}) {
  const opened = await openScripts(SCRIPT, { "hide-flyout": { speed: "short", ...settings } }, look);
  const { page, part } = opened;
  // Measured once, so the helpers below hold only while the area keeps its place and size.
  const area = (await part("blocks_blocks").boundingBox())!;
  const isRtl = look.locale === "ar";
  /** A point by its distance from the edge where the categories stand. */
  const at = (x: number, y: number): [number, number] => [isRtl ? area.x + area.width - x : area.x + x, area.y + y];
  return {
    ...opened,
    isRtl,
    at,
    // Going in three steps gives the page moves on the way as well, as from a real pointer.
    pointTo: (x: number, y: number) => page.mouse.move(...at(x, y), { steps: 3 }),
    /** Where a block of the palette can be taken, once it has come into view. */
    blockOf: async (id: string) => {
      const block = page.locator(`.blocklyFlyout [data-id="${id}"]`);
      const place = async () => {
        const { x, y, width } = (await block.boundingBox())!;
        // A point just inside the edge where the block begins, which is its right edge when the
        // page is mirrored.
        return [isRtl ? x + width - 6 : x + 6, y + 8] as [number, number];
      };
      let last = await place();
      await expect
        .poll(async () => {
          // `last` is kept from one poll to the next. Two equal places in a row mean that the
          // block has stopped, and the hit test makes sure that nothing covers it.
          const [former, now] = [last, await place()];
          last = now;
          const isThere = await block.evaluate(
            (element, [x, y]) => element.contains(document.elementFromPoint(x, y)),
            now,
          );
          // Below the view it stands still as well, until the palette scrolls.
          return isThere && former.join() === now.join();
        })
        .toBe(true);
      return last;
    },
    /** How much of the palette is seen beside the categories, in pixels. */
    shown: async () => {
      const palette = page.locator(".blocklyFlyout");
      // A hidden palette may have no box to measure, so it counts as 0.
      if (!(await palette.isVisible())) return 0;
      const { x, width } = (await palette.boundingBox())!;
      // The categories take 60 pixels. With the area at 0 and a palette from 60 to 310, this gives
      // 310 - 0 - 60 = 250, the full width that the tests expect.
      return Math.round(isRtl ? area.x + area.width - 60 - x : x + width - area.x - 60);
    },
  };
}

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "the palette comes to the pointer and goes after a drag, and deletes only where it is seen, %j",
  async (look) => {
    const opened = await open({}, look);
    const { blockOf, change, drag, editor, errors, isRtl, page, pointTo, scripts, shown } = opened;
    expect(await shown()).toBe(0);
    // What lies or is dropped in its place stays.
    await drag("one", isRtl ? 200 : -200, 40);
    expect(await scripts()).toEqual(["hide"]);
    expect(await shown()).toBe(0);

    await pointTo(30, 60);
    await expect.poll(shown).toBe(250);
    await page.locator('[data-category-id="looks"]').click();
    await page.mouse.move(...(await blockOf("looks_nextcostume")), { steps: 3 });
    await page.mouse.down();
    await pointTo(400, 400);
    // The pointer is far outside by now, but the palette waits for the end of the drag.
    expect(await shown()).toBe(250);
    await page.mouse.up();
    await expect.poll(shown).toBe(0);
    expect((await scripts()).sort()).toEqual(["hide", "nextcostume"]);

    // It stays while the user writes into one of its blocks.
    await pointTo(30, 60);
    await page.locator('.blocklyFlyout [data-id="looks_sayforsecs"] .blocklyEditableText').first().click();
    await pointTo(420, 300);
    // The pause gives the palette time to leave. Checked at once, it would be there even if it was
    // about to go.
    await editor.evaluate(() => new Promise((resolve) => setTimeout(resolve, 400)));
    expect(await shown()).toBe(250);
    await page.keyboard.press("Enter");
    // A small move after the writing has ended, so that the page hears again where the pointer is.
    await pointTo(425, 300);
    await expect.poll(shown).toBe(0);

    // Keys reach it too.
    await page.keyboard.press("Tab");
    await page.locator('[data-category-id="looks"]').focus();
    await expect.poll(shown).toBe(250);
    // Moving the focus out of the palette and its categories hides it, as leaving with the pointer
    // does.
    await page.locator("[data-tabs] [role=tab]").first().focus();
    await expect.poll(shown).toBe(0);

    await pointTo(30, 60);
    // Once locked, the palette stays though the pointer leaves. A second click on the lock lets it
    // go again.
    await page.locator(".za-lock-button").click();
    await pointTo(420, 300);
    await editor.evaluate(() => new Promise((resolve) => setTimeout(resolve, 400)));
    expect(await shown()).toBe(250);
    await page.locator(".za-lock-button").click();
    await pointTo(420, 300);
    await expect.poll(shown).toBe(0);
    await change("hide-flyout", { enabled: false });
    await expect.poll(shown).toBe(250);
    // Disabling has to take back each class, style variable and attribute that the addon has set.
    expect(await page.locator("[class*=za-flyout], [class*=za-lock], [style*=--za-], [data-za-palette]").count()).toBe(
      0,
    );
    expect(errors).toEqual([]);
  },
);

test("a click on a category shows its blocks, and another one hides them", async () => {
  const { change, dispatch, editor, errors, page, pointTo, shown } = await open({ toggle: "category" });
  const [looks, sound] = ["looks", "sound"].map((id) => page.locator(`[data-category-id="${id}"]`));
  const marked = () => page.locator(".categorySelected").allInnerTexts();
  await pointTo(30, 60);
  // In this mode pointing is not enough, and no category is marked while the palette is hidden.
  expect([await shown(), await marked()]).toEqual([0, []]);
  await sound!.click();
  await expect.poll(shown).toBe(250);
  // It is there already.
  const category = () => editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.getToolbox().getCategoryScrollOffset());
  // The offset is counted from the start of the category, so 0 means that the palette was scrolled
  // exactly to Sound.
  expect([await marked(), Math.round(await category())]).toEqual([["Sound"], 0]);
  await pointTo(500, 300);
  await looks!.click();
  // A click on a different category changes what is shown and does not close the palette. Only the
  // click on the marked one below does.
  expect([await shown(), await marked()]).toEqual([250, ["Looks"]]);
  await looks!.click();
  await expect.poll(shown).toBe(0);
  expect(await marked()).toEqual([]);
  // A selection made from code while the palette is hidden must not mark anything, nor make the
  // next click count as the closing one.
  await editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.getToolbox().setSelectedCategoryById("events"));
  expect(await marked()).toEqual([]);
  await looks!.click();
  await expect.poll(shown).toBe(250);
  expect(await marked()).toEqual(["Looks"]);

  await change("hide-flyout", { toggle: "hover" });
  await expect.poll(shown).toBe(0);
  await pointTo(200, 300);
  await expect.poll(shown).toBe(250);
  // The value of a block in the scripts holds nothing up.
  await editor.evaluate(({ hooks: { blockly: kit, blocklyWorkspace: workspace } }) => {
    kit!.Xml.domToWorkspace(kit!.Xml.textToDom('<xml><block type="looks_size" id="size" x="300"/></xml>'), workspace!);
    workspace!.reportValue("size", 100);
  });
  await pointTo(500, 300);
  await expect.poll(shown).toBe(0);
  // The pointer is away, so only the lock brings the palette back. It has to last through the
  // change of language below, too.
  await change("hide-flyout", { lockLoad: true });
  await expect.poll(shown).toBe(250);
  await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "de" });
  await page.getByText("Skripte").waitFor();
  expect(await shown()).toBe(250);
  expect(errors).toEqual([]);
});

test("a finger opens the palette by a tap and closes it by the next one or by a drag", async () => {
  const { at, blockOf, errors, page, scripts, shown } = await open({});
  // Playwright's own touchscreen can only tap. Drags have to be sent through the browser's
  // debugging protocol.
  const session = await page.context().newCDPSession(page);
  const touch = async (...places: [number, number][]) => {
    const points = places.map(([x, y]) => ({ x, y }));
    for (const [i, point] of points.entries()) {
      // The first place puts the finger down and the others move it, so a single place is a tap.
      // The end is sent without points, since no finger is left.
      await session.send("Input.dispatchTouchEvent", { type: i ? "touchMove" : "touchStart", touchPoints: [point] });
    }
    await session.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [] });
  };
  await touch(at(30, 60));
  await expect.poll(shown).toBe(250);
  await touch(at(500, 400));
  await expect.poll(shown).toBe(0);
  await touch(at(30, 60));
  await expect.poll(shown).toBe(250);
  const [x, y] = await blockOf("looks_nextcostume");
  // The finger goes sideways first, 100 pixels across and 2 down, because a drag up or down would
  // scroll the palette and not take the block out.
  await touch([x, y], [x + 100, y + 2], [x + 250, y + 10], at(450, 300));
  await expect.poll(shown).toBe(0);
  // The script from the start and the block that was just dragged out.
  expect(await scripts()).toHaveLength(2);
  await session.detach();
  expect(errors).toEqual([]);
});
