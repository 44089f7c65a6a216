/*
 * Runs the editor with the add-on and checks that the label of an add button and what its click
 * does follow the setting, first as it stands by default and then with other choices. The sprite
 * button is clicked, while the sound button is read by its label alone. Turning the add-on off has
 * to bring another label back to the sprite button.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

const id = "paint-by-default";

test.each([{}, { windows: false }] as const)(
  "each add button does and says what was chosen for it, %j",
  async (look) => {
    const { change, dispatch, editor, errors, page, part } = await openEditor(
      { [id]: {}, "better-img-uploads": {} },
      look,
    );
    const main = (menu: string) => part(menu).locator('[class^="action-menu_main-button_"]');
    const sprites = main("sprite-selector_add-button");
    const says = (text: string) => expect.poll(() => sprites.getAttribute("aria-label")).toBe(text);
    await says("Paint");
    await sprites.click();
    await expect.poll(() => editor.evaluate(({ vm }) => vm.runtime.targets.length)).toBe(3);

    await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 2 });
    const sounds = main("selector_new-buttons");
    await expect.poll(() => sounds.getAttribute("aria-label")).toBe("Choose a Sound");
    await change(id, { sound: "record", sprite: "upload" });
    await expect.poll(() => sounds.getAttribute("aria-label")).toBe("Record");

    // The editor's own upload, whatever other uploads there are.
    await says("Upload Sprite");
    // Listening begins before the click, or a chooser that opens at once would be missed.
    const chooser = page.waitForEvent("filechooser");
    await sprites.click();
    expect(await (await chooser).element().getAttribute("data-entry")).toBe("upload");
    await change(id, { enabled: false });
    await says("Choose a Sprite");
    expect(errors).toEqual([]);
  },
);
