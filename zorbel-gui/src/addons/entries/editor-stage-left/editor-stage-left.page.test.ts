/*
 * Drags a script to a sprite, the backpack, the stage and the palette, in a left-to-right and a
 * right-to-left language. With the stage on the left, the first two get a copy, and the script
 * stays in the code area each time. After the add-on is disabled, a drop on the palette deletes
 * it.
 */
import { expect, test } from "vitest";
import { openScripts } from "../../testing/open-scripts.ts";

test.each([{}, { locale: "ar" }])("scripts go to sprites, and are not lost beside them, %j", async (look) => {
  const xml = '<block type="looks_show" id="show" x="300" y="200"/>';
  const opened = await openScripts(xml, { "editor-stage-left": {} }, { ...look, windows: false });
  const { change, editor, errors, grip, page, part, scripts } = opened;
  // The duplicate is there to be dropped on. The first sprite is then chosen again, so that the
  // dragged script is its own.
  await editor.evaluate(async ({ vm }) => {
    const pip = vm.editingTarget!.id;
    await vm.duplicateSprite(pip);
    vm.setEditingTarget(pip);
  });
  const drop = async (to: { x: number; y: number }) => {
    const from = await grip("show");
    await page.mouse.move(from.x, from.y);
    await page.mouse.down();
    await page.mouse.move(to.x, to.y, { steps: 5 });
    await page.mouse.up();
  };
  const middle = async (name: string, index = 0) => {
    const { x, y, width, height } = (await part(name).nth(index).boundingBox())!;
    return { x: x + width / 2, y: y + height / 2 };
  };
  // The stage is the first target and is left out, which leaves one count for each of the two
  // sprites.
  const copied = () =>
    editor.evaluate(({ vm }) => vm.runtime.targets.slice(1).map(({ blocks }) => blocks.getScripts().length));
  expect(await copied()).toEqual([1, 1]);
  await drop(await middle("sprite-selector_sprite-wrapper", 1));
  await expect.poll(copied).toEqual([1, 2]);

  await part("backpack_backpack-header").click();
  await part("backpack_backpack-list").waitFor();
  await drop(await middle("backpack_backpack-list"));
  await part("backpack_backpack-item").first().waitFor();
  expect(await scripts()).toEqual(["show"]);

  const stage = await middle("stage_stage");
  await drop(stage);
  expect(await scripts()).toEqual(["show"]);
  await change("editor-stage-left", { enabled: false });
  // The layout has to have changed before the palette is measured, or the drop would aim at its
  // old place.
  await expect.poll(async () => (await middle("stage_stage")).x).not.toBe(stage.x);
  // The palette has moved to the edge, and deletes as ever.
  const palette = (await page.locator(".blocklyFlyout").boundingBox())!;
  await drop({ x: palette.x + palette.width / 2, y: palette.y + 200 });
  await expect.poll(scripts).toEqual([]);
  expect(errors).toEqual([]);
});
