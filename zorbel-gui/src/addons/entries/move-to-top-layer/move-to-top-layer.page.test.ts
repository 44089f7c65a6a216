/*
 * Compares the layers of a sprite and its duplicate after a plain click, a Shift+click, and a
 * Shift+click with the add-on disabled.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("a sprite that is clicked with Shift comes to the front", async () => {
  const { change, editor, errors, part } = await openEditor({ "move-to-top-layer": {} });
  await editor.evaluate(({ vm }) => vm.duplicateSprite(vm.editingTarget!.id));
  const tiles = part("sprite-selector_sprite");
  const front = () =>
    editor.evaluate(({ vm }) => {
      // The first target is the stage, which is left out. The result is the index of the sprite
      // that no other one lies above.
      const [, ...sprites] = vm.runtime.targets;
      return sprites.findIndex((sprite) => sprites.every((other) => other.getLayerOrder() <= sprite.getLayerOrder()));
    });
  await tiles.nth(1).waitFor();
  await tiles.first().click();
  // The duplicate starts in front, and a plain click on the first tile leaves it there.
  expect(await front()).toBe(1);
  await tiles.first().click({ modifiers: ["Shift"] });
  expect(await front()).toBe(0);
  await change("move-to-top-layer", { enabled: false });
  await tiles.nth(1).click({ modifiers: ["Shift"] });
  expect(await front()).toBe(0);
  expect(errors).toEqual([]);
});
