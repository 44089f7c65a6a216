/*
 * Measures the category menu in a real page, where the layout comes from script and stylesheet
 * together. The first test repeats one list of layout checks after each event that could upset it:
 * a new palette width, new extensions and another language. It then expects no trace once the
 * addon is off. The second test counts the rows in the menu of another sprite's window.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "all categories stand above the palette in two columns, %j",
  async (look) => {
    const { addBlocks, change, dispatch, editor, errors, page, part } = await openEditor({ columns: {} }, look);
    const rows = page.locator(".blocklyToolboxDiv .zorbelCategoryMenuRow > *");
    const boxes = () => rows.evaluateAll((items) => items.map((item) => item.getBoundingClientRect().toJSON()));
    const band = page.locator(".blocklyToolboxDiv");
    const palette = page.locator(".blocklyFlyout");
    const button = part("gui_extension-button-container");
    /** What is wrong in the layout. */
    const faults = async () => {
      const [categories, over, below, add] = await Promise.all([
        boxes(),
        ...[band, palette, button].map(async (each) => (await each.boundingBox())!),
      ]);
      const found: string[] = [];
      // Two columns mean exactly two different left edges among the categories.
      if (new Set(categories.map(({ x }) => x)).size !== 2) found.push("not two columns");
      // Edges may differ by one pixel, because positions in the page can be fractions.
      if (Math.abs(over.y + over.height - below.y) > 1) found.push("a gap above the palette");
      if (Math.abs(over.width - below.width) > 1 || Math.abs(over.x - below.x) > 1) found.push("another width");
      const end = Math.max(...categories.map(({ bottom }) => bottom));
      // The button must start below the lowest category and still end inside the band.
      if (add.y < end || add.y + add.height > over.y + over.height) found.push("the button is not in the last row");
      if (add.x < over.x || add.x + add.width > over.x + over.width) found.push("the button stands out");
      if (await band.evaluate(({ clientHeight, scrollHeight }) => scrollHeight > clientHeight)) found.push("scrolls");
      return found;
    };
    await expect.poll(faults).toEqual([]);
    // The user may want a narrow one.
    const edge = (await part("blocks_flyout-resize-handle").boundingBox())!;
    await page.mouse.move(edge.x + 4, edge.y + 400);
    await page.mouse.down();
    // The pointer moves 50 pixels from where it went down, at 4. Arabic mirrors the editor, so
    // there a move to the right makes the palette narrower.
    await page.mouse.move(edge.x + ("locale" in look ? 54 : -46), edge.y + 400, { steps: 3 });
    await page.mouse.up();
    await expect.poll(async () => Math.round((await palette.boundingBox())!.width)).toBe(260);
    await expect.poll(faults).toEqual([]);
    await editor.evaluate(async ({ vm }) => {
      for (const id of ["pen", "music"]) await vm.extensionManager.loadExtensionURL(id);
    });
    // Nine built-in categories and the two extensions just loaded.
    await expect.poll(() => rows.count()).toBe(11);
    await expect.poll(faults).toEqual([]);
    // A press leads there, to the upper edge of what is left of the palette.
    await rows.last().click();
    const heading = palette.locator(".blocklyFlyoutLabelText").last();
    // The view may scroll for a while, so the distance is polled; under 30 pixels counts as the
    // upper edge.
    await expect.poll(async () => (await heading.boundingBox())!.y - (await palette.boundingBox())!.y).toBeLessThan(30);

    const order = () => rows.allInnerTexts();
    const before = await order();
    /** How far the scripts are from where reading starts. */
    const start = () =>
      editor.evaluate(({ hooks }) => {
        const workspace = hooks.blocklyWorkspace!;
        const { RTL: isRtl, scrollX } = workspace;
        // From right to left, reading starts at the right edge: a view 800 wide with scrollX at
        // 700 gives 100, which compares with a scrollX of 100 from left to right.
        return isRtl ? workspace.getMetrics().viewWidth - scrollX : scrollX;
      });
    await addBlocks('<block type="looks_show" x="20" y="20"/>');
    const place = await start();
    // For the Arabic run this also turns the direction around, and the scripts must keep their
    // distance from the new starting side.
    await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "de" });
    await page.getByText("Skripte").waitFor();
    await expect.poll(faults).toEqual([]);
    expect(await start()).toBeCloseTo(place);
    await change("columns", { enabled: false });
    await expect.poll(async () => new Set((await boxes()).map(({ x }) => x)).size).toBe(1);
    // Without the addon the palette stands beside the menu again, so both begin at the same
    // height.
    expect((await palette.boundingBox())!.y).toBe((await band.boundingBox())!.y);
    // The names are in German by now, so the number of rows is compared and not the texts.
    expect((await order()).length).toBe(before.length);
    // Neither the class on the body nor the custom properties on the panel may remain.
    expect(await page.locator("[class*=za-columns], [style*=--za-]").count()).toBe(0);
    expect(errors).toEqual([]);
  },
);

test("the windows of other sprites have the same columns", async () => {
  const { change, editor, errors, page } = await openEditor({ columns: {} });
  await page.getByRole("button", { name: "Lock window" }).click();
  await editor.evaluate(async ({ vm }) => {
    await vm.extensionManager.loadExtensionURL("pen");
    await vm.duplicateSprite(vm.editingTarget!.id);
  });
  const tables = page.locator('section[aria-label="Pip"] .zorbelCategoryMenu');
  // One number for each table in the menu: a single table of ten, or nine built-in categories and
  // the extension in a second table.
  const rows = () => tables.evaluateAll((all) => all.map(({ childElementCount }) => childElementCount));
  for (const [enabled, counts] of [
    [false, [10]],
    [true, [9, 1]],
  ] as const) {
    await change("columns", { enabled });
    await expect.poll(rows).toEqual(counts);
  }
  expect(errors).toEqual([]);
});
