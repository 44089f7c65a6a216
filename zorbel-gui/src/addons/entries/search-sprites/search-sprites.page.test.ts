/*
 * Drives the sprite search box in a real editor, once with the default look and once in dark,
 * right-to-left Arabic. Three named sprites are set up, then the names on the visible tiles are
 * polled after each step. The steps build on one another, so the sprite added midway belongs to
 * the full list from then on.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "the list follows what is typed, %j",
  async (look) => {
    const { change, dispatch, editor, errors, part } = await openEditor({ "search-sprites": {} }, look);
    // Each copy becomes the edited sprite, so the next rename hits the copy and the list ends up
    // as Dog, Cat, Bobcat.
    await editor.evaluate(async ({ vm }) => {
      vm.renameSprite(vm.editingTarget!.id, "Dog");
      for (const name of ["Cat", "Bobcat"]) {
        await vm.duplicateSprite(vm.editingTarget!.id);
        vm.renameSprite(vm.editingTarget!.id, name);
      }
    });
    const field = part("sprite-selector_scroll-wrapper").locator(".za-search-sprites-box");
    const shown = () => part("sprite-selector_sprite").allInnerTexts();
    const all = ["Dog", "Cat", "Bobcat"];
    await expect.poll(shown).toEqual(all);
    // Capitals don't matter and the text may stand anywhere in a name, so both Cat and Bobcat
    // stay.
    await field.fill("CAT");
    await expect.poll(shown).toEqual(["Cat", "Bobcat"]);
    // Somebody who adds a sprite wants to see it.
    await editor.evaluate(async ({ vm }) => {
      await vm.duplicateSprite(vm.editingTarget!.id);
      vm.renameSprite(vm.editingTarget!.id, "Ant");
    });
    await expect.poll(shown).toEqual(["Cat", "Bobcat", "Ant"]);
    // The text is now "CATs", which fits no name, and Ant loses its exemption from the filter as
    // well.
    await field.press("End");
    await field.pressSequentially("s");
    await expect.poll(shown).toEqual([]);
    await field.locator("+ button").click();
    await expect.poll(shown).toEqual([...all, "Ant"]);
    await field.locator("+ button").waitFor({ state: "hidden" });

    await field.fill("bob");
    // Player mode takes the field off the page, and the filter does not survive that: the full
    // list is back afterwards.
    await dispatch({ type: "zorbel-gui/mode/SET_PLAYER", isPlayerOnly: true });
    await field.waitFor({ state: "detached" });
    await dispatch({ type: "zorbel-gui/mode/SET_PLAYER", isPlayerOnly: false });
    await expect.poll(shown).toEqual([...all, "Ant"]);
    await field.fill("bob");
    await expect.poll(shown).toEqual(["Bobcat"]);
    await change("search-sprites", { enabled: false });
    await expect.poll(shown).toEqual([...all, "Ant"]);
    await field.waitFor({ state: "hidden" });
    expect(errors).toEqual([]);
  },
);
