import { expect, test } from "vitest";
import { openKitPage } from "../testing/page.ts";

test("in a right-to-left code area signs open towards the same side, and values read as they were typed", async () => {
  const { page, errors } = await openKitPage("page=empty&scale=1&rtl=1");
  const texts = await page.evaluate(() => {
    const slot = (name: string, text: string) =>
      `<value name="${name}"><shadow type="text"><field name="TEXT">${text}</field></shadow></value>`;
    const script = `<xml><block type="operator_gt">${slot("OPERAND1", "Hello!")}${slot("OPERAND2", "-4")}</block>
      <block type="operator_length" y="60">${slot("STRING", "مرحبا!")}</block></xml>`;
    kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.textToDom(script), workspace);
    return [...document.querySelectorAll<SVGTextElement>(".blocklyBlockCanvas .blocklyText")].map((text) => {
      const box = text.getBoundingClientRect();
      const around = text.closest(".blocklyDraggable")!.querySelector(".blocklyPath")!.getBoundingClientRect();
      const inside = box.left >= around.left && box.right <= around.right;
      // The place of the last letter tells how the text runs.
      const last = text.getStartPositionOfChar(text.textContent!.length - 1).x;
      const first = text.getStartPositionOfChar(0).x;
      return [text.textContent, getComputedStyle(text).direction, last > first ? "right" : "left", inside].join(" ");
    });
  });
  expect(texts.filter((text) => !text.startsWith("length"))).toEqual([
    "Hello! ltr right true",
    "-4 ltr right true",
    "> rtl left true",
    "مرحبا! rtl left true",
  ]);
  expect(errors).toEqual([]);
});
