/*
 * Presses the arrow keys in number fields of a real editor page and reads the results from the
 * blocks, the sprite or the field itself. The first test runs through one long session in which
 * values carry over, so its steps depend on their order. The others cover decimal commas and the
 * popup for recordings.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

const BLOCKS = `<block type="motion_movesteps" x="40" y="40"><value name="STEPS"><shadow type="math_number" id="steps">
    <field name="NUM">9.99</field></shadow></value></block>
  <block type="control_repeat" x="40" y="120"><value name="TIMES"><shadow type="math_whole_number" id="times">
    <field name="NUM">0</field></shadow></value></block>
  <block type="looks_say" x="40" y="240"><value name="MESSAGE"><shadow type="text" id="text">
    <field name="TEXT">1e5</field></shadow></value></block>`;

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "the keys Up and Down step through numbers, %j",
  async (look) => {
    const { addBlocks, change, dispatch, editor, errors, page, part } = await openEditor(
      { "editor-number-arrow-keys": { regular: "hundredth" } },
      look,
    );
    await addBlocks(BLOCKS);
    const input = page.locator(".blocklyHtmlInput");
    // Reads the value the block holds, not the text on the screen.
    const value = (id: string) =>
      editor.evaluate(({ hooks }, block) => {
        const { inputList } = hooks.blocklyWorkspace!.getBlockById(block)!;
        return inputList[0]!.fieldRow[0]!.getValue();
      }, id);
    // A click opens the field for typing, and the final Enter closes it before the value is read.
    const press = async (id: string, ...keys: string[]) => {
      await page.locator(`[data-id="${id}"]`).click();
      for (const key of keys) await input.press(key);
      await input.press("Enter");
      return value(id);
    };

    // 9.99 and a step of 0.01 make 10.00, which is written without the zeros.
    expect(await press("steps", "ArrowUp")).toBe("10");
    // Shift wins over Alt when both are held: 10 - 10 is 0, then Alt alone takes off 0.1.
    expect(await press("steps", "Shift+Alt+ArrowDown", "Alt+ArrowDown")).toBe("-0.1");
    // A loop runs a whole number of times, and none below 0.
    expect(await press("times", "ArrowDown", "Alt+ArrowUp", "Shift+ArrowUp")).toBe("10");
    // 1e5 is not written out in plain digits, so the key leaves it alone.
    expect(await press("text", "ArrowUp")).toBe("1e5");
    await change("editor-number-arrow-keys", { useCustom: true, regularCustom: "-2.5", altCustom: "much" });
    // The sign of a custom step is dropped, so -2.5 still goes up: -0.1 + 2.5 is 2.4. The word
    // typed for Alt is no number, and that press changes nothing.
    expect(await press("steps", "ArrowUp", "Alt+ArrowUp")).toBe("2.4");

    await editor.evaluate(({ vm }) => vm.editingTarget!.setXY(0, 0));
    const x = part("sprite-info_sprite-info").locator('input[type="number"]').first();
    const place = () => editor.evaluate(({ vm }) => vm.editingTarget!.x);
    await x.focus();
    // Held down, the sprite follows now and then.
    const seen = await editor.evaluate(({ vm }) => {
      // The loop sends its events without a pause, so no timer can fire between them, and the
      // outcome does not hang on the speed of the machine.
      const places = [];
      for (let i = 0; i < 8; i++) {
        document.activeElement!.dispatchEvent(
          new KeyboardEvent("keydown", { key: "ArrowUp", shiftKey: true, bubbles: true, cancelable: true }),
        );
        places.push(vm.editingTarget!.x);
      }
      return places;
    });
    // Five presses wait; the sixth reaches the limit of waiting keys and hands over 60 at once.
    expect(seen).toEqual([0, 0, 0, 0, 0, 60, 60, 60]);
    // The last two presses arrive after the rest of 300 milliseconds.
    await expect.poll(place).toBe(80);

    await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 1 });
    await page.keyboard.press("b");
    const width = part("paint-editor_editor-container-top").locator('input[type="number"]').first();
    const before = Number(await width.inputValue());
    await width.press("Shift+ArrowUp");
    expect(Number(await width.inputValue())).toBe(before + 10);

    await change("editor-number-arrow-keys", { enabled: false });
    await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 0 });
    expect(await press("steps", "ArrowUp")).toBe("2.4");
    expect(errors).toEqual([]);
  },
);

test("a decimal comma counts where people write one, in blocks and in steps of one's own", async () => {
  const settings = { useCustom: true, altCustom: "0,5" };
  const { addBlocks, page } = await openEditor({ "editor-number-arrow-keys": settings }, { locale: "de" });
  await addBlocks(BLOCKS);
  await page.locator('[data-id="steps"]').click();
  const input = page.locator(".blocklyHtmlInput");
  await input.pressSequentially("1,5");
  await input.press("ArrowUp");
  // 1,5 is read as 1.5, and the result is written with a point.
  expect(await input.inputValue()).toBe("2.5");
  // The custom step 0,5 counts as 0.5, so 2.5 becomes 3.
  await input.press("Alt+ArrowUp");
  expect(await input.inputValue()).toBe("3");
});

test("the keys step through the length of a recording, too", async () => {
  const { page } = await openEditor({ "editor-number-arrow-keys": {}, mediarecorder: {} });
  await page.locator(".za-record").click();
  const seconds = page.locator("#recordOptionSecondsInput");
  await seconds.press("Shift+ArrowUp");
  // The field starts at 30, and Shift adds 10.
  expect(await seconds.inputValue()).toBe("40");
});
