/*
 * Runs the addon in an editor page and reads the palette back as it is drawn. A single test walks
 * through the settings, and each step builds on the state that the last one left, so the steps
 * can't be reordered freely. Polls wait where a change has the palette drawn anew; the plain
 * expectations after them rely on that having happened.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("lists have a category of their own, and the palette's order follows the settings at once", async () => {
  const { change, dispatch, editor, errors, page } = await openEditor({ "data-category-tweaks-v2": {} });
  await editor.evaluate(({ hooks }) => {
    const workspace = hooks.blocklyWorkspace!;
    const map = workspace.getVariableMap() as unknown as {
      createVariable(name: string, type: string, id: string, isLocal: boolean): void;
    };
    // Ids equal names here, and `own` is the one variable that is local to the sprite.
    for (const name of ["score", "own"]) map.createVariable(name, "", name, name === "own");
    map.createVariable("names", "list", "names", false);
    hooks.blockly!.Events.flush();
  });
  const categories = () => page.locator(".zorbelCategoryMenuItemLabel").allInnerTexts();
  /** What the palette shows from the variables on, from top to bottom. */
  const content = () =>
    page.locator(".blocklyFlyout .blocklyBlockCanvas > *").evaluateAll((elements) => {
      // The order in the document need not be the order on screen, so the elements are sorted by
      // their upper edges.
      const texts = elements
        .filter((element) => element.textContent)
        .sort((one, other) => one.getBoundingClientRect().top - other.getBoundingClientRect().top)
        .map((element) => element.textContent!.replaceAll(/\s+/g, " "));
      return texts.slice(texts.indexOf("Variables"), texts.indexOf("My Blocks"));
    });
  await page.locator('[data-category-id="variables"]').click();
  await expect.poll(content).toContain("names");
  const order = async (...names: string[]) => {
    const found = await content();
    // A missing name gives -1 and fails. Places 0, 2, 5 pass; 0, 5, 2 fail, because 2 is not above
    // 5.
    return names.map((name) => found.indexOf(name)).every((place, i, all) => place >= 0 && place > (all[i - 1] ?? -1));
  };
  expect(await order("Variables", "Make a Variable", "own", "score", "Lists", "Make a List", "names")).toBe(true);

  // Each checkbox stands beside its block, also when that was not drawn before.
  const distances = await page.locator(".blocklyFlyoutCheckbox").evaluateAll((boxes) => {
    const middle = (element: Element) => {
      const { top, bottom } = element.getBoundingClientRect();
      return (top + bottom) / 2;
    };
    const blocks = [...document.querySelectorAll('.blocklyFlyout [data-id="own"], .blocklyFlyout [data-id="names"]')];
    // The nearest checkbox counts for each block, measured between the vertical middles. An
    // expected result with two entries also proves that both blocks were found.
    return blocks.map((block) => Math.min(...boxes.map((each) => Math.abs(middle(each) - middle(block)))));
  });
  expect(distances.map(Math.round)).toEqual([0, 0]);

  await change("data-category-tweaks-v2", { separateLocalVariables: true });
  const headed = ["For all sprites:", "score", "For this sprite only:", "own", "Lists"];
  await expect.poll(() => order(...headed)).toBe(true);
  // The lists are grouped too, but none is local, and an empty group brings no heading. So this
  // heading stands there once.
  expect((await content()).filter((text) => text.endsWith("only:"))).toHaveLength(1);

  // Without a category of their own the lists follow the variables in the same palette, which is
  // why one order can span both below.
  await change("data-category-tweaks-v2", { moveReportersDown: true, separateListCategory: false });
  await expect.poll(categories).not.toContain("Lists");
  // Entry 0 is the heading "Variables", so a set block at 1 shows that the blocks have moved above
  // the button.
  await expect.poll(async () => (await content())[1]).toContain("set");
  expect(await order("Make a Variable", "For all sprites:", "score", "Make a List", "names")).toBe(true);

  await change("data-category-tweaks-v2", { separateListCategory: true });
  // "Skripte" proves that the interface has changed its language; the category must still be there
  // afterwards.
  await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "de" });
  await page.getByText("Skripte").waitFor();
  await expect.poll(categories).toContain("Lists");
  // Switching the addon off has to take the category away without a reload.
  await change("data-category-tweaks-v2", { enabled: false });
  await expect.poll(categories).not.toContain("Lists");
  expect(errors).toEqual([]);
});
