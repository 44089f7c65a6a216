/*
 * Makes a variable and a list through the palette with the addon on, then a variable with it off,
 * and counts the visible monitors each time.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("new variables and lists are not shown on the stage", async () => {
  const { change, editor, errors, page } = await openEditor({ "hide-new-variables": {} });
  await page.locator('[data-category-id="variables"]').click();
  const make = async (button: string, name: string) => {
    await page.locator(".blocklyFlyout").getByText(button).click();
    await page.keyboard.type(name);
    await page.keyboard.press("Enter");
    // The name in the palette shows that the prompt was accepted and the variable exists.
    await page.locator(".blocklyFlyout").getByText(name, { exact: true }).first().waitFor();
  };
  const monitors = () =>
    editor.evaluate(({ hooks, vm }) => {
      // Events of the blocks are queued; without the flush the count could miss a change still
      // waiting.
      hooks.blockly!.Events.flush();
      return [...vm.runtime.getMonitorState().values()].filter(({ visible }) => visible).length;
    });
  await make("Make a Variable", "score");
  await make("Make a List", "names");
  expect(await monitors()).toBe(0);
  await change("hide-new-variables", { enabled: false });
  await make("Make a Variable", "lives");
  // Only "lives" counts: the two made before stay hidden.
  await expect.poll(monitors).toBe(1);
  expect(errors).toEqual([]);
});
