/*
 * Drags a comment tied to a block and a free one by the same distance, and compares where their
 * bars end with the middle of the block. Runs in a left-to-right and a right-to-left language, and
 * drags the tied comment once more with the add-on off.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

const comment = (id: string, x: number, y: number) => `<comment id="${id}" x="${x}" y="${y}" w="120" h="90"/>`;

test.each(["en", "ar"])("a comment ends level with its block, a free one where it is dropped, %s", async (locale) => {
  const { addBlocks, change, errors, page } = await openEditor({ "pq-straighten-comments": {} }, { locale });
  await addBlocks(
    `<block type="looks_show" id="block" x="40" y="240">${comment("tied", 200, 80)}</block>${comment("free", 40, 40)}`,
  );
  const middle = async (part: string) => {
    const { x, y, width, height } = (await page.locator(part).boundingBox())!;
    return { x: x + width / 2, y: y + height / 2 };
  };
  /** How far below its block's middle a comment's bar ends. */
  const drop = async (kind: string) => {
    const bar = `.zorbelComment${kind} > .zorbelCommentTopBar`;
    const { x, y } = await middle(bar);
    await page.mouse.move(x, y);
    await page.mouse.down();
    // The 30 pixels down are what the add-on has to take back for the tied comment.
    await page.mouse.move(x + 20, y + 30, { steps: 3 });
    await page.mouse.up();
    return (await middle(bar)).y - (await middle('[data-id="block"] > .blocklyPath')).y;
  };
  // The line to its block tells the tied comment from the free one. With 0 digits, less than half
  // a pixel of difference is let through.
  expect(await drop(":has(line)")).toBeCloseTo(0, 0);
  expect(await drop(":not(:has(line))")).toBeLessThan(-60);
  await change("pq-straighten-comments", { enabled: false });
  // The first drag left the comment level, so this one leaves it as far below as the mouse went.
  expect(await drop(":has(line)")).toBeCloseTo(30, 0);
  expect(errors).toEqual([]);
});
