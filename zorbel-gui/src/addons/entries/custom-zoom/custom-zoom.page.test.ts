/*
 * Checks the zoom settings in the running editor by pressing the zoom buttons and reading the
 * scale of the workspace. The tests cover the limits and the step, a start chosen while the
 * scripts are hidden or a text is being typed, texts that vanish when they are tiny, and buttons
 * that hide themselves. Most of them begin at the default start of 0.68.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("zoom begins, steps and ends as chosen, at once and in a new workspace", async () => {
  const { change, dispatch, editor, errors, page } = await openEditor({ "custom-zoom": {} });
  // Steps multiply the scale and leave tiny errors, so it is rounded to three decimals.
  const scale = () => editor.evaluate(({ hooks }) => Math.round(hooks.blocklyWorkspace!.scale * 1000) / 1000);
  const press = async (button: number, times = 1) => {
    for (let i = 0; i < times; i++) await page.locator(".blocklyZoom > *").nth(button).click();
    return scale();
  };
  const [closer, farther, back] = [0, 1, 2];
  expect(await scale()).toBe(0.68);
  // At the default speed a step is a factor of 1.2, and 0.68 times 1.2 is 0.816.
  expect(await press(closer)).toBe(0.816);
  expect(await press(back)).toBe(0.68);

  await change("custom-zoom", { maxZoom: 150, minZoom: 90, startZoom: 100, zoomSpeed: 50 });
  // The scale was back at the former start, so it moves along to the new one.
  expect(await scale()).toBe(1);
  // A speed of 50 gives 1 + 0.5 * 0.2, a factor of 1.1.
  expect(await press(closer)).toBe(1.1);
  // Six steps in all would reach about 1.77, so the maximum of 150 per cent stops them.
  expect(await press(closer, 5)).toBe(1.5);
  // Eight steps down from 1.5 would end near 0.7, below the minimum of 90 per cent.
  expect(await press(farther, 8)).toBe(0.9);
  // The language change brings the new workspace of the title, where start, step and minimum have
  // to hold again.
  await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "de" });
  await page.getByText("Skripte").waitFor();
  expect(await press(back)).toBe(1);
  expect(await press(farther, 3)).toBe(0.9);
  // The palette keeps its size.
  expect(await editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.getFlyout().getWorkspace().scale)).toBe(0.675);
  expect(errors).toEqual([]);
});

test("a start chosen while another tab is open leaves the scripts where they were", async () => {
  const { addBlocks, change, dispatch, editor, errors, part } = await openEditor({ "custom-zoom": {} });
  await addBlocks('<block type="looks_show" x="60" y="60"/>');
  const show = (activeTabIndex: number) => dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex });
  await show(1);
  // The scripts are hidden at this moment, so the new start arrives while the workspace may have
  // no width to zoom around.
  await change("custom-zoom", { startZoom: 100 });
  await show(0);
  const block = part("blocks_blocks").locator(".blocklyBlockCanvas").first().locator(".blocklyPath").first();
  await block.waitFor();
  const { absoluteLeft, scale } = await editor.evaluate(({ hooks }) => {
    const { scale } = hooks.blocklyWorkspace!;
    return { ...hooks.blocklyWorkspace!.getMetrics(), scale };
  });
  expect(scale).toBe(1);
  // At a scale of 1 the block lies 60 pixels after the left edge of the script area. The precision
  // of -1 allows a difference of less than 5 pixels.
  expect((await block.boundingBox())!.x - (await part("blocks_blocks").boundingBox())!.x).toBeCloseTo(
    absoluteLeft + 60,
    -1,
  );
  expect(errors).toEqual([]);
});

test("whoever is typing goes on when another start is chosen", async () => {
  const { addBlocks, change, editor, errors, page } = await openEditor({ "custom-zoom": {} });
  await addBlocks(
    '<block type="looks_say" x="60" y="60"><value name="MESSAGE"><shadow type="text"><field name="TEXT">Hi</field></shadow></value></block>',
  );
  await page.locator(".blocklyBlockCanvas").first().getByText("Hi").click();
  await page.locator(".blocklyHtmlInput").fill("He");
  // Zooming closes an open text input, so it has to be opened again for the next keys to arrive.
  await change("custom-zoom", { startZoom: 100 });
  await page.keyboard.type("llo");
  await page.keyboard.press("Enter");
  const scripts = await editor.evaluate(({ hooks }) => [
    hooks.blocklyWorkspace!.scale,
    hooks.blocklyWorkspace!.getAllBlocks(false).map((block) => block.getFieldValue("TEXT")),
  ]);
  // The say block has no TEXT field and gives null. "Hello" shows that "He" was kept and the rest
  // was typed after it.
  expect(scripts).toEqual([1, [null, "Hello"]]);
  expect(errors).toEqual([]);
});

test("texts too small to be seen are not drawn, and come back", async () => {
  const { addBlocks, editor, errors, page } = await openEditor({ "custom-zoom": {} });
  await addBlocks('<block type="looks_show" x="60" y="60"/>');
  const text = page.locator(".blocklyBlockCanvas").first().getByText("show");
  const [farther, back] = [1, 2].map((button) => page.locator(".blocklyZoom > *").nth(button));
  await text.waitFor();
  // Twelve steps are enough to reach a scale at which the texts are no longer drawn.
  for (let i = 0; i < 12; i++) await farther!.click();
  await text.waitFor({ state: "hidden" });
  // Another sprite has a view of its own.
  const edit = (index: number) => editor.evaluate(({ vm }, i) => vm.setEditingTarget(vm.runtime.targets[i]!.id), index);
  await edit(0);
  await page.locator('[data-category-id="motion"]').waitFor();
  // Resets the zoom of the other target only. Back on the first one, the texts have to be hidden
  // still, until its own zoom is reset.
  await back!.click();
  await edit(1);
  await text.waitFor({ state: "hidden" });
  await back!.click();
  await text.waitFor();
  expect(errors).toEqual([]);
});

test.each([{}, { locale: "ar", theme: "dark" }] as const)(
  "the buttons slide in while the pointer is in their corner, %j",
  async (look) => {
    // The speed "none" is chosen so that the test need not wait for a slow slide.
    const { errors, page, part } = await openEditor({ "custom-zoom": { autohide: true, speed: "none" } }, look);
    const area = (await part("blocks_blocks").boundingBox())!;
    const isRtl = "locale" in look;
    // Distances count from the bottom corner that holds the buttons, which is on the left in the
    // right-to-left look.
    const pointTo = (x: number, y: number) =>
      page.mouse.move(isRtl ? area.x + x : area.x + area.width - x, area.y + area.height - y);
    const isSeen = async () => {
      const { x, width } = (await page.locator(".blocklyZoom > *").first().boundingBox())!;
      // Even a partial overlap with the script area counts as seen, so hidden buttons have to lie
      // wholly beyond its side.
      return x + width > area.x && x < area.x + area.width;
    };
    expect(await isSeen()).toBe(false);
    // At the same height, 59 pixels from the side is inside the corner and 62 is outside, which
    // pins its edge to within three pixels.
    await pointTo(59, 147);
    await expect.poll(isSeen).toBe(true);
    await pointTo(62, 147);
    await expect.poll(isSeen).toBe(false);
    await pointTo(30, 30);
    await expect.poll(isSeen).toBe(true);
    // Leaves the script area altogether, which has to hide the buttons as well.
    await page.mouse.move(0, 0);
    await expect.poll(isSeen).toBe(false);
    expect(errors).toEqual([]);
  },
);
