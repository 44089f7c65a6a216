/*
 * Tests the row with the text field and the system colour input in a real page, on two blocks that
 * start with the same colour. Typing, sliders and the system input each change the field in turn,
 * and the other controls must follow. The order matters, because the undo near the end relies on
 * the steps before it.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

const colour = (id: string, y: number) => `<block type="sensing_touchingcolor" x="40" y="${y}"><value name="COLOR">
  <shadow type="colour_picker" id="${id}"><field name="COLOUR">#3355cc</field></shadow></value></block>`;

test.each([{}, { windows: false, locale: "ar", theme: "dark" }] as const)(
  "a colour is typed, or chosen in the system's window, %j",
  async (look) => {
    const { addBlocks, change, editor, errors, page } = await openEditor({ "color-picker": {} }, look);
    await addBlocks(colour("one", 40) + colour("two", 400));
    // Adding the blocks must not count as a step that can be undone.
    await editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.clearUndo());
    const text = page.locator(".za-color-picker-text");
    const swatch = page.locator(".za-color-picker-color");
    const value = (id = "one") =>
      editor.evaluate(({ hooks }, block) => hooks.blocklyWorkspace!.getBlockById(block)!.getFieldValue("COLOUR"), id);
    const open = (id: string) => page.locator(`[data-id="${id}"]`).click();
    const type = async (typed: string) => {
      await text.fill(typed);
      await text.press("Enter");
      return value();
    };

    await open("one");
    expect(await text.inputValue()).toBe("#3355cc");
    expect(await type("abc")).toBe("#aabbcc");
    expect(await type("#ABCDEF")).toBe("#abcdef");
    // None of these is three or six hex digits, so the block keeps its last good colour.
    for (const wrong of ["xyz", "", "12", "#12345678"]) expect(await type(wrong)).toBe("#abcdef");
    // The sliders have followed, and lead on from there.
    await page
      .locator(".blocklyColourTrack")
      .nth(1)
      .click({ position: { x: 1, y: 9 } });
    const grey = await value();
    // A click at the left end of this slider leaves almost no colour, but about the brightness of
    // #abcdef.
    expect(grey).toMatch(/^#e[b-f]ee/);
    expect([await text.inputValue(), await swatch.inputValue()]).toEqual([grey, grey]);

    await swatch.fill("#102030");
    await swatch.fill("#405060");
    await expect.poll(value).toBe("#405060");
    // A colour that has not come to rest yet does not reach the next block.
    await editor.evaluate(({ hooks }) => {
      const input = document.querySelector<HTMLInputElement>(".za-color-picker-color")!;
      input.value = "#ffffff";
      input.dispatchEvent(new Event("input"));
      hooks.blocklyWorkspace!.getBlockById("two")!.getField("COLOUR")!.showEditor();
    });
    // Longer than the 250 milliseconds of rest, so a colour still waiting would have arrived by
    // now.
    await page.waitForTimeout(400);
    expect([await value(), await value("two")]).toEqual(["#405060", "#3355cc"]);

    await text.fill("#123456");
    // Escape must drop the typed text, although closing the field would otherwise take it.
    await text.press("Escape");
    await text.waitFor({ state: "detached" });
    expect(await value("two")).toBe("#3355cc");
    // One undo leads back to the grey: the two quick fills were joined into a single change, and
    // #102030 was never set.
    await editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.undo(false));
    expect(await value()).toBe(grey);
    await change("color-picker", { enabled: false });
    await open("one");
    await page.locator(".zorbelEyedropper").waitFor();
    expect(await text.count()).toBe(0);
    expect(errors).toEqual([]);
  },
);
