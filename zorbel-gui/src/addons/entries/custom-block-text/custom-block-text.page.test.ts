/*
 * Follows one block text through plain, enlarged and plain again, comparing its computed style and
 * the height of its block. It also covers the palette headings and the input that opens over a
 * text while it is edited. The values measured at the start serve as the expected ones after the
 * add-on is turned off.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

const BLOCKS = `<block type="looks_say" x="40" y="40"><value name="MESSAGE"><shadow type="text" id="text">
  <field name="TEXT">Hello</field></shadow></value></block>`;

test("texts grow with their blocks, and are typed in the same size", async () => {
  const { addBlocks, change, editor, errors, page } = await openEditor({ "custom-block-text": {} });
  await addBlocks(BLOCKS);
  const label = page.locator(".blocklyBlockCanvas").first().getByText("say", { exact: true });
  const style = () =>
    label.evaluate((element) => {
      const { fontSize, fontWeight, textShadow } = getComputedStyle(element);
      // Any shadow is reduced to one word, so the test does not depend on its colour or offset.
      return [fontSize, fontWeight, textShadow === "none" ? "" : "shadow"].join(" ");
    });
  const height = () =>
    editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.getBlockById("text")!.getRootBlock().height);
  const plain = [await style(), await height()];
  expect(plain[0]).toBe("16px 500 ");

  await change("custom-block-text", { size: 200, bold: true, shadow: true });
  await expect.poll(style).toBe("32px 700 shadow");
  await expect.poll(height).toBeGreaterThan(36);
  const heading = page.locator(".blocklyFlyoutLabelText").first();
  // Twice 18.6667 pixels, so headings grow from their own size and not from the 16 pixels of block
  // texts.
  expect(await heading.evaluate((element) => getComputedStyle(element).fontSize)).toBe("37.3333px");

  const text = page.locator('[data-id="text"] text');
  // The click opens the input, and only then is the text measured, since array elements are
  // evaluated in order.
  const [, shown] = [await text.click(), await text.evaluate((element) => element.getBoundingClientRect().height)];
  const typed = await page.locator(".blocklyHtmlInput").evaluate((element) => {
    const { fontSize, fontWeight } = getComputedStyle(element);
    return [Number.parseFloat(fontSize), fontWeight];
  });
  expect(typed[1]).toBe("700");
  // One is a font size and the other the height of a box, so they only have to be within 30 per
  // cent.
  expect(Math.abs(Number(typed[0]) - shown)).toBeLessThan(0.3 * shown);
  await page.keyboard.press("Escape");

  await change("custom-block-text", { enabled: false });
  await expect.poll(async () => [await style(), await height()]).toEqual(plain);
  expect(errors).toEqual([]);
});
