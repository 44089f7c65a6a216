/*
 * Opens context menus by right click and compares their computed colours on a block, on the empty
 * code area, and on the block again once the addon is off.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test("the menu of a block has its colours, and that of the code area its own", async () => {
  const { addBlocks, change, errors, page } = await openEditor({ "editor-colored-context-menus": {} });
  await addBlocks('<block type="looks_show" x="40" y="40"/>');
  const block = (await page.locator(".blocklySvg .looks_show").boundingBox())!;
  // Gives the background, border, text and separator line colours, in this order, and closes the
  // menu so that the next click starts afresh.
  const coloursAt = async (x: number, y: number) => {
    await page.mouse.click(x, y, { button: "right" });
    const found = await page.locator(".blocklyContextMenu").evaluate((element) => {
      const { backgroundColor, borderColor } = getComputedStyle(element);
      const { color } = getComputedStyle(element.querySelector(".goog-menuitem-content")!);
      const line = getComputedStyle(element.querySelector(".za-blockly-menu-item-border")!).borderTopColor;
      return [backgroundColor, borderColor, color, line];
    });
    await page.keyboard.press("Escape");
    return found;
  };
  // The border and the separator share the block's darker outline colour.
  const purple = ["rgb(153, 102, 255)", "rgb(119, 77, 203)", "rgb(255, 255, 255)", "rgb(119, 77, 203)"];
  const plain = ["rgb(255, 255, 255)", "rgb(204, 204, 204)", "rgb(0, 0, 0)", "rgba(0, 0, 0, 0.15)"];
  expect(await coloursAt(block.x + 8, block.y + 8)).toEqual(purple);
  // 200 pixels below the top of the block lies empty code area. Plain colours here also show that
  // nothing is left over from the menu before.
  expect(await coloursAt(block.x + 8, block.y + 200)).toEqual(plain);
  await change("editor-colored-context-menus", { enabled: false });
  expect(await coloursAt(block.x + 8, block.y + 8)).toEqual(plain);
  expect(errors).toEqual([]);
});
