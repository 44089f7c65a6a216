/*
 * Opens the tabs of sprites, costumes and sounds in turn and notes whether the first tile shows
 * its delete button, so that each setting is seen to change its own list and no other.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("each setting hides the buttons of its own list", async () => {
  const { change, dispatch, errors, part } = await openEditor({ "hide-delete-button": {} }, { windows: false });
  // Costumes and sounds share one selector. A locator is looked up when it is used, so the open
  // tab decides which list it finds.
  const tiles = [
    part("sprite-selector_sprite-wrapper").first(),
    ...[1, 2].map(() => part("selector_list-item").first()),
  ];
  /** Of sprites, costumes and sounds. */
  const shown = async () => {
    const found: boolean[] = [];
    // The place in the list is also the number of the tab.
    for (const [activeTabIndex, tile] of tiles.entries()) {
      await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex });
      await tile.waitFor();
      found.push(await tile.locator('[class*="delete-button_delete-button_"]').isVisible());
    }
    return found;
  };
  expect(await shown()).toEqual([false, false, false]);
  await change("hide-delete-button", { sounds: false });
  expect(await shown()).toEqual([false, false, true]);
  await change("hide-delete-button", { sprites: false, costumes: false, sounds: true });
  expect(await shown()).toEqual([true, true, false]);
  await change("hide-delete-button", { enabled: false });
  expect(await shown()).toEqual([true, true, true]);
  expect(errors).toEqual([]);
});
