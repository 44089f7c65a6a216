/*
 * Drives the dialog of a new custom block: types texts, moves parts by the arrows and reads back
 * the block's inputs and code. openDialog opens the editor and the dialog and returns what both
 * tests share. The first test goes through moving, the setting for the place of new parts,
 * switching off and saving; the second checks a right-to-left language.
 */
import { expect, test } from "vitest";
import type { CustomBlock } from "#block-kit/procedures/custom-block.ts";
import { openScripts } from "../../testing/open-scripts.ts";

/** The dialog of a new block, which begins with one label. */
async function openDialog(...values: Parameters<typeof openScripts> extends [string, ...infer Rest] ? Rest : never) {
  const opened = await openScripts("", ...values);
  const { editor, page, part } = opened;
  await editor.evaluate(({ hooks: { blockly, blocklyWorkspace } }) =>
    blockly!.Procedures.createProcedureDefCallback_(blocklyWorkspace!),
  );
  const text = page.locator(".blocklyHtmlInput");
  // The first label's text is open from the start, so a test can fill it without a click.
  await text.waitFor();
  return {
    ...opened,
    text,
    left: page.locator(".blocklyTextShiftArrow").first(),
    right: page.locator(".blocklyTextShiftArrow").last(),
    /** Adds a part by its button and types its text. */
    async add(place: number, name: string) {
      await part("custom-procedures_option-card").nth(place).click();
      await text.fill(name);
    },
    /** The texts of the block in the dialog, one for each of its parts, and its code. */
    parts: () =>
      editor.evaluate(({ hooks }) => {
        hooks.blockly!.Events.flush();
        const [block] = hooks.blockly!.getMainWorkspace()!.getTopBlocks(false) as unknown as CustomBlock[];
        // An argument is an input that holds a block with the text, shown in brackets; a label is
        // a plain field.
        const texts = block!.inputList.map(({ connection, fieldRow }) =>
          connection ? `[${connection.targetBlock()!.getFieldValue("TEXT")}]` : fieldRow[0]!.getText(),
        );
        return [...texts, block!.getProcCode()];
      }),
  };
}
/**
 * Places of the buttons in the dialog, as add takes them.
 */
const [TEXT, BOOLEAN, LABEL] = [0, 1, 2];

test("arrows move labels and inputs, each by itself", async () => {
  const { add, change, editor, errors, left, page, part, parts, right, text } = await openDialog({
    "reorder-custom-inputs": {},
  });
  await text.fill("jump");
  await add(TEXT, "how");
  await add(LABEL, "high");
  await add(LABEL, "%s of 100%");
  // In the code %s stands for a text argument, so the one that a label begins with gets a
  // backslash to remain text.
  expect(await parts()).toEqual(["jump", "[how]", "high", "%s of 100%", "jump %s high \\%s of 100%"]);
  await left.click();
  await left.click();
  // Two clicks took the last part from place 3 to place 1.
  expect(await parts()).toEqual(["jump", "%s of 100%", "[how]", "high", "jump \\%s of 100% %s high"]);
  await page.keyboard.type("far");
  await right.click();
  // The typed text replaced that of the moved label, so its text was open again after the move.
  expect(await parts()).toEqual(["jump", "[how]", "far", "high", "jump %s far high"]);
  // The first click leads to place 3, the last one; the second finds no further place and changes
  // nothing.
  for (let i = 0; i < 2; i++) await right.click();
  expect(await parts()).toEqual(["jump", "[how]", "high", "far", "jump %s high far"]);

  // A change of settings leaves the block as it is. With the code area it is drawn anew, from its code.
  await change("reorder-custom-inputs", { InsertInputsAfter: true });
  expect(await parts()).toEqual(["jump", "[how]", "high", "far", "jump %s high far"]);
  await editor.evaluate(({ hooks }) => hooks.editor.code.refresh({ blocks: true }));
  // Nothing in the code parts two labels that stand side by side, so "high" and "far" come back as
  // one.
  await expect.poll(parts).toEqual(["jump", "[how]", "high far", "jump %s high far"]);
  // Makes "jump" the text opened last. It is at place 0, so with the setting on the next part goes
  // to place 1.
  await page.locator("[class^=modal_modal-content] .blocklyInputField", { hasText: "jump" }).click();
  await add(BOOLEAN, "really");
  expect(await parts()).toEqual(["jump", "[really]", "[how]", "high far", "jump %b %s high far"]);
  await change("reorder-custom-inputs", { enabled: false });
  expect(await left.count()).toBe(0);
  await add(LABEL, "end");
  // With the add-on off the new part goes to the end. The code is last in the list, so the last
  // part is at -2.
  expect((await parts()).at(-2)).toBe("end");

  await part("prompt_ok-button")
    .or(page.getByText("OK", { exact: true }))
    .last()
    .click();
  const codes = await editor.evaluate(({ hooks, vm }) => {
    hooks.blockly!.Events.flush();
    // Blocks without a procedure's code give an empty list, which flatMap drops.
    return Object.values(vm.editingTarget!.blocks._blocks).flatMap(({ mutation }) => mutation?.proccode ?? []);
  });
  expect(codes).toEqual(["jump %b %s high far end"]);
  expect(errors).toEqual([]);
});

test("in a language that is read from the right, the arrows lead where they point", async () => {
  const { add, left, parts, text } = await openDialog(
    { "reorder-custom-inputs": {} },
    { locale: "ar", windows: false },
  );
  await text.fill("one");
  await add(LABEL, "two");
  await left.click();
  // The parts run leftwards here, so the left arrow leads towards the end, where "two" already is.
  // If the direction were not turned, "two" would now be first.
  expect((await parts()).slice(0, 2)).toEqual(["one", "two"]);
});
