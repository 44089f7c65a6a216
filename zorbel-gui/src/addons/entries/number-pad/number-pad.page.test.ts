/*
 * Opens a number field with a mouse click, types 4.2 with the buttons of the pad and reads the
 * value from the block. Then it switches the addon off and opens the same field again.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("a number is typed with buttons, with a mouse too", async () => {
  const { addBlocks, change, editor, errors, page } = await openEditor({ "number-pad": {} });
  await addBlocks(`<block type="motion_movesteps" x="40" y="40"><value name="STEPS">
    <shadow type="math_number" id="steps"><field name="NUM">1</field></shadow></value></block>`);
  const button = page.locator(".blocklyNumPadButton");
  const open = () => page.locator('[data-id="steps"]').click();
  await open();
  for (const digit of ["4", ".", "2"]) await button.getByText(digit, { exact: true }).click();
  await page.keyboard.press("Enter");
  const value = await editor.evaluate(({ hooks }) =>
    hooks.blocklyWorkspace!.getBlockById("steps")!.getFieldValue("NUM"),
  );
  expect(value).toBe("4.2");

  await change("number-pad", { enabled: false });
  await open();
  await page.locator(".blocklyHtmlInput").waitFor();
  // The text input is awaited first, so a count of zero means an editor without a pad, not one
  // still opening.
  expect(await button.count()).toBe(0);
  expect(errors).toEqual([]);
});
