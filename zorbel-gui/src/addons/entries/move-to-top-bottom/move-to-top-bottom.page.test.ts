/*
 * Runs the same steps for costumes and for sounds: right-clicks tiles, compares the entries
 * offered, and after each move checks both the order of names and the selected index.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test.each(["costume", "sound"] as const)("a %s goes to the top or bottom and stays selected", async (kind) => {
  const { change, dispatch, editor, errors, page, part } = await openEditor({ "move-to-top-bottom": {} });
  await editor.evaluate(({ vm }) => {
    const target = vm.editingTarget!;
    for (const name of ["a", "b", "c"]) {
      target.addCostume({ ...target.getCostumes()[0]!, name });
      target.addSound({ ...target.getSounds()[0]!, name });
    }
    // The copies were appended behind the assets already there, so the last three are exactly a, b
    // and c.
    target.sprite.costumes = target.getCostumes().slice(-3);
    target.sprite.sounds = target.getSounds().slice(-3);
    vm.emitTargetsUpdate();
  });
  await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: kind === "costume" ? 1 : 2 });
  const tile = (name: string) => part("selector_list-item").filter({ has: page.getByText(name, { exact: true }) });
  const offered = async (name: string) => {
    await tile(name).click({ button: "right" });
    // Other entries of the menu are dropped, so only those beginning with "move" are compared.
    return (await part("context-menu_menu-item").allInnerTexts()).filter((text) => text.startsWith("move"));
  };
  const state = () =>
    editor.evaluate(({ hooks, vm }, wanted) => {
      const target = vm.editingTarget!;
      const names = (wanted === "costume" ? target.getCostumes() : target.getSounds()).map(({ name }) => name);
      return [names.join(""), hooks.editor.assets.selectedIndex(wanted)];
    }, kind);

  expect(await offered("a")).toEqual(["move to bottom"]);
  await page.getByText("move to bottom").click();
  // From abc, a goes behind the other two and is selected at index 2.
  expect(await state()).toEqual(["bca", 2]);
  // In bca, c stands in the middle, so both directions are offered; moving it up gives cba with
  // index 0 selected.
  expect(await offered("c")).toEqual(["move to top", "move to bottom"]);
  await page.getByText("move to top").click();
  expect(await state()).toEqual(["cba", 0]);

  await change("move-to-top-bottom", { enabled: false });
  await tile("b").click({ button: "right" });
  // The menu is open again for a middle tile, which would get both entries were the add-on
  // enabled.
  await page.getByText("move to top").waitFor({ state: "hidden" });
  expect(errors).toEqual([]);
});
