/*
 * Checks which shadow blocks have square corners as the settings change, with the add-on for block
 * shapes enabled beside it. The radius is read from the path of each shadow block, so the test
 * sees what is drawn and not just what is set.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

const BLOCKS = `<block type="looks_sayforsecs" x="40" y="40">
    <value name="MESSAGE"><shadow type="text"><field name="TEXT">Hi</field></shadow></value>
    <value name="SECS"><shadow type="math_number"><field name="NUM">2</field></shadow></value></block>
  <block type="sensing_touchingcolor" x="40" y="120"><value name="COLOR"><shadow type="colour_picker"/></value></block>`;

test("inputs are square as chosen, also where blocks have large corners", async () => {
  const { addBlocks, change, errors, page } = await openEditor({
    "custom-block-shape": {},
    "editor-square-inputs": {},
  });
  await addBlocks(BLOCKS);
  const canvas = page.locator(".blocklyBlockCanvas").first();
  /** Which of them have corners that don't make a half circle. */
  const square = () =>
    canvas.locator(".blocklyShadow").evaluateAll((blocks) =>
      blocks.flatMap((block) => {
        // The first arc in the path gives the radius: "a4 4" would give 4, which is below 5 and
        // counts as square.
        const [, radius] = /a([\d.]+)/.exec(block.querySelector("path")!.getAttribute("d")!)!;
        return Number(radius) < 5 ? block.classList[0]! : [];
      }),
    );
  // The number setting is off by default, so math_number is missing here until the next change
  // swaps it with text.
  await expect.poll(square).toEqual(["text", "colour_picker"]);
  await change("editor-square-inputs", { text: false, number: true });
  await expect.poll(square).toEqual(["math_number", "colour_picker"]);
  await change("editor-square-inputs", { enabled: false });
  await expect.poll(square).toEqual([]);
  expect(errors).toEqual([]);
});
