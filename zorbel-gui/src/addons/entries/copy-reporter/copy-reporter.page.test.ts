/*
 * Drives a real editor page through both ways of copying a value: the button in a block's value
 * bubble and the entry in a monitor's context menu. One join block reports a text and the other an
 * empty one, and the clipboard is read back after each copy. At the end the add-on is turned off
 * and both ways have to be gone.
 */
import { expect, test } from "vitest";
import { openScripts } from "../../testing/open-scripts.ts";

/**
 * STRING2 stays blank, so the block reports exactly the text given for STRING1, and an empty text
 * gives an empty value.
 */
const join = (id: string, text: string, y: number) => `<block type="operator_join" id="${id}" x="60" y="${y}">
  <value name="STRING1"><shadow type="text"><field name="TEXT">${text}</field></shadow></value>
  <value name="STRING2"><shadow type="text"><field name="TEXT"></field></shadow></value></block>`;

test("values are copied from bubbles and monitors", async () => {
  const { change, dispatch, editor, errors, grip, page } = await openScripts(
    join("full", "good day", 60) + join("empty", "", 160),
    { "copy-reporter": {} },
  );
  await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  const copied = () => page.evaluate(() => navigator.clipboard.readText());
  const box = page.locator(".valueReportBox");
  const button = box.getByRole("button", { name: "Copy" });
  const report = async (id: string) => {
    const { x, y } = await grip(id);
    await page.mouse.click(x, y);
    await box.waitFor();
  };

  await report("full");
  await button.click();
  expect(await copied()).toBe("good day");
  // A selected part of it, although a block is selected too.
  await box.getByText("good day").dblclick({ position: { x: 4, y: 6 } });
  // The double click has selected one word, and the browser's own copy must win over the editor's
  // copying of the block.
  await page.keyboard.press("Control+c");
  // A double click may take the space after the word along on some platforms, hence the trim.
  expect((await copied()).trim()).toBe("good");
  await report("empty");
  expect(await button.count()).toBe(0);

  const setValue = (value: string) =>
    editor.evaluate(({ vm }, text) => {
      const stage = vm.runtime.getTargetForStage()!;
      const { id } = stage.createVariable("score", "score");
      stage.variables[id]!.value = text;
      const mode = "large";
      vm.runtime.requestAddMonitor({ id, opcode: "data_variable", params: { VARIABLE: "score" }, mode, x: 5, y: 5 });
    }, value);
  await setValue("twelve");
  const monitor = page.locator('[class*="monitor_large-value_"]', { hasText: "twelve" });
  const entry = page.getByRole("menuitem", { name: "copy value" });
  await monitor.click({ button: "right" });
  await entry.click();
  // The menu callback does not wait for the clipboard, so the value is polled for.
  await expect.poll(copied).toBe("twelve");

  await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "de" });
  await change("copy-reporter", { enabled: false });
  await monitor.click({ button: "right" });
  // Some entry has to be showing first, as a menu that is still closed would pass the next check
  // too.
  await page.getByRole("menuitem").first().waitFor();
  expect(await entry.isVisible()).toBe(false);
  await page.keyboard.press("Escape");
  await report("full");
  expect(await button.count()).toBe(0);
  expect(errors).toEqual([]);
});
