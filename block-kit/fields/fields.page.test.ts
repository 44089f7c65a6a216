/*
 * Tries the fields in a real page: how their texts run, what undo takes back, and what typing or
 * loading leaves as the value. Each test opens a page of its own, builds its blocks inside it
 * through kit and workspace, and hands plain values back to be compared. Keys are pressed from
 * outside the page, so they go the way of a user's keys. Each test ends by expecting that the page
 * has reported no errors.
 */
import { expect, test } from "vitest";
import { openKitPage } from "../testing/page.ts";

test("in a right-to-left code area signs open towards the same side, and values read as they were typed", async () => {
  const { page, errors } = await openKitPage("page=empty&scale=1&rtl=1");
  const texts = await page.evaluate(() => {
    const slot = (name: string, text: string) =>
      `<value name="${name}"><shadow type="text"><field name="TEXT">${text}</field></shadow></value>`;
    // The one option is a sign that the browser mirrors in right-to-left text, like the sign of
    // operator_gt.
    const args0 = [{ type: "field_dropdown", name: "SIGN", options: [["<", "<"]] }];
    kit.defineBlocksWithJsonArray([{ type: "chosen", message0: "%1", args0 }]);
    const script = `<xml><block type="operator_gt">${slot("OPERAND1", "Hello!")}${slot("OPERAND2", "-4")}</block>
      <block type="operator_length" y="60">${slot("STRING", "مرحبا!")}</block><block type="chosen" y="120" /></xml>`;
    kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.textToDom(script), workspace);
    return [...document.querySelectorAll<SVGTextElement>(".blocklyBlockCanvas .blocklyText")].map((text) => {
      const box = text.getBoundingClientRect();
      // The nearest draggable group is the block that holds the text, so a value in a shadow is
      // measured against the outline found there.
      const around = text.closest(".blocklyDraggable")!.querySelector(".blocklyPath")!.getBoundingClientRect();
      const inside = box.left >= around.left && box.right <= around.right;
      // The place of the last letter tells how the text runs.
      const last = text.getStartPositionOfChar(text.textContent!.length - 1).x;
      const first = text.getStartPositionOfChar(0).x;
      // A text of one letter has its first and last letter in the same place, so it comes out as
      // "left" whichever way it runs. Only the longer texts tell something here.
      return [text.textContent, getComputedStyle(text).direction, last > first ? "right" : "left", inside].join(" ");
    });
  });
  // The label of operator_length is left out. Run from right to left, "Hello!" would have its last
  // sign on the left and "-4" would read as "4-".
  expect(texts.filter((text) => !text.startsWith("length"))).toEqual([
    "Hello! ltr right true",
    "-4 ltr right true",
    "> rtl left true",
    "مرحبا! rtl left true",
    "< rtl left true",
  ]);
  expect(errors).toEqual([]);
});

test("what one press of a popup changes is one step for undo", async () => {
  const { page, errors } = await openKitPage("page=empty&scale=1");
  const steps = await page.evaluate(async () => {
    const args0 = [
      { type: "field_colour_slider", name: "COLOUR" },
      { type: "field_matrix", name: "MATRIX" },
    ];
    kit.defineBlocksWithJsonArray([{ type: "popups", message0: "%1 %2", args0 }]);
    const block = workspace.newBlock("popups");
    block.initSvg();
    block.render();
    // The moves need a pressed button and the same pointerId as the press, as they would have in a
    // real drag.
    const press = (element: Element, type: string, clientX = 0) =>
      element.dispatchEvent(new PointerEvent(type, { bubbles: true, buttons: 1, clientX, pointerId: 1 }));
    // The browser knows no active pointer for events made by a script, and real capture would
    // throw. As hasPointerCapture says yes, onDrag in popup.ts follows the moves too.
    Element.prototype.setPointerCapture = Element.prototype.releasePointerCapture = () => {};
    Element.prototype.hasPointerCapture = () => true;
    const undone: boolean[] = [];
    for (const [name, part, move] of [
      ["COLOUR", ".blocklyColourTrack", "pointermove"],
      ["MATRIX", ".blocklyMatrixButton", "pointerenter"],
    ] as const) {
      const before = block.getFieldValue(name);
      block.getField(name)!.showEditor();
      const parts = [...document.querySelectorAll(part)];
      const { left } = parts[0]!.getBoundingClientRect();
      press(parts[0]!, "pointerdown", left + 9);
      // The slider gets three moves on one track, 39, 69 and 99 pixels from its left edge; the
      // matrix has its second, third and fourth button entered.
      for (const i of [1, 2, 3]) {
        // Each is heard of by itself.
        kit.Events.flush();
        press(name === "MATRIX" ? parts[i]! : parts[0]!, move, left + 9 + 30 * i);
      }
      // The last move is still in the queue, and undo has to find it recorded.
      kit.Events.flush();
      const after = block.getFieldValue(name);
      workspace.undo(false);
      // The first half matters as well: a popup that changed nothing would otherwise pass.
      undone.push(after !== before && block.getFieldValue(name) === before);
    }
    return undone;
  });
  expect(steps).toEqual([true, true]);
  expect(errors).toEqual([]);
});

test("of a name with megabytes only the beginning is drawn", async () => {
  const { page, errors } = await openKitPage("page=empty&scale=1");
  const [drawn, stored] = await page.evaluate(() => {
    // The third argument is the id, which the field stores in place of the name.
    (workspace as any).createVariable("x".repeat(2_000_000), "", "huge");
    const block = workspace.newBlock("data_variable");
    block.setFieldValue("huge", "VARIABLE");
    block.initSvg();
    (block as any).render();
    // The text of the whole block is counted, so nothing but the shortened name may be in it.
    return [block.getSvgRoot().textContent!.length, block.getFieldValue("VARIABLE")];
  });
  expect([drawn, stored]).toEqual([1000, "huge"]);
  expect(errors).toEqual([]);
});

test("a key that chooses a word while Chinese or Japanese is written leaves the field open", async () => {
  const { page, errors } = await openKitPage("page=empty&scale=1");
  await page.evaluate(() => {
    const block = workspace.newBlock("text");
    block.initSvg();
    block.render();
    block.getField("TEXT")!.showEditor();
  });
  const browser = await page.context().newCDPSession(page);
  // This opens a composition with "ni" as its unfinished text, which plain key presses cannot do.
  // Enter then arrives while isComposing is true, and onHtmlInputKeyDown_ in field-text-input.ts
  // returns before the editor would close.
  await browser.send("Input.imeSetComposition", { text: "ni", selectionStart: 2, selectionEnd: 2 });
  await page.keyboard.press("Enter");
  const editor = page.locator(".blocklyHtmlInput");
  expect(await editor.count()).toBe(1);
  // The chosen word takes the place of "ni" and ends the composition, so the next Enter closes the
  // editor.
  await browser.send("Input.insertText", { text: "你" });
  await page.keyboard.press("Enter");
  expect(await editor.count()).toBe(0);
  expect(await page.evaluate(() => workspace.getTopBlocks(false)[0]!.getFieldValue("TEXT"))).toBe("你");
  expect(errors).toEqual([]);
});

test("a fraction that is typed where whole numbers go does not become part of the number", async () => {
  const { page, errors } = await openKitPage("page=empty&scale=1");
  await page.evaluate(() => {
    const block = workspace.newBlock("math_whole_number", "times");
    block.initSvg();
    block.render();
    block.getField("NUM")!.showEditor();
  });
  await page.keyboard.type("a36.5");
  await page.keyboard.press("Enter");
  // Leaving out just the letter and the point would give 365; 36 shows that the digit after the
  // point is dropped too.
  expect(await page.evaluate(() => workspace.getBlockById("times")!.getFieldValue("NUM"))).toBe("36");
  expect(errors).toEqual([]);
});

test("a loop that was given no variable shows none, though there is one by now", async () => {
  const { page, errors } = await openKitPage("page=empty&scale=1");
  const shown = await page.evaluate(() => {
    // The variable has to be there before the script is loaded, or there would be none that the
    // field could wrongly take.
    (workspace as any).createVariable("i", "", "i");
    // With neither an id nor a name, readVariable in variable-reference.ts gives an empty id and
    // makes no variable.
    const script = '<block type="control_for_each"><field name="VARIABLE" variabletype=""></field></block>';
    kit.Xml.domToWorkspace(kit.Xml.textToDom(`<xml>${script}</xml>`), workspace);
    const block = workspace.getAllBlocks(false).find(({ type }) => type === "control_for_each")!;
    return block.getField("VARIABLE")!.getText();
  });
  expect(shown).toBe("");
  expect(errors).toEqual([]);
});
