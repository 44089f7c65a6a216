/*
 * Paints a sprite and then duplicates it under changing settings, reading the place from the
 * editing target, which is the newest sprite after each step.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

const id = "initialise-sprite-position";

test("new sprites and copies stand where the settings say", async () => {
  const { change, editor, errors, page, part } = await openEditor({ [id]: { x: 100, y: 50, duplicate: "custom" } });
  const count = () => editor.evaluate(({ vm }) => vm.runtime.targets.length);
  const place = () => editor.evaluate(({ vm }) => [vm.editingTarget!.x, vm.editingTarget!.y]);
  const duplicate = async () => {
    const before = await count();
    // The list may show the selected sprite under either class; `last()` leaves one element to
    // click on.
    await part("sprite-selector-item_is-selected")
      .or(part("sprite-selector_sprite").last())
      .last()
      .click({ button: "right" });
    await page.getByText("duplicate", { exact: true }).click();
    await expect.poll(count).toBe(before + 1);
    return place();
  };
  await part("sprite-selector_add-button").hover();
  await part("sprite-selector_add-button").getByLabel("Paint").click();
  // The stage counts as a target too: stage, first sprite and the painted one.
  await expect.poll(count).toBe(3);
  expect(await place()).toEqual([100, 50]);

  // Away from the set 100, 50, so that "keep" cannot be mistaken for "custom".
  await editor.evaluate(({ vm }) => vm.editingTarget!.setXY(-60, 20));
  await change(id, { duplicate: "keep" });
  expect(await duplicate()).toEqual([-60, 20]);
  // Only x is changed; y is still 50 from the start.
  await change(id, { duplicate: "custom", x: 30 });
  expect(await duplicate()).toEqual([30, 50]);
  await change(id, { enabled: false });
  // With the addon off the copy no longer lands on the set 30, 50.
  expect(await duplicate()).toEqual([50, 30]);
  expect(errors).toEqual([]);
});
