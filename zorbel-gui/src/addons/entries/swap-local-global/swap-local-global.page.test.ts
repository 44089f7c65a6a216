/*
 * Converts a variable between the stage and the sprite Pip in a real editor, through the context
 * menu and the rename prompt, and checks what is refused. A shared setup makes one variable with a
 * value, a monitor and a block that uses it. The state function then gathers all of these in one
 * array, so a single comparison shows whether anything was lost on the way.
 */
import { expect, test } from "vitest";
import { openScripts } from "../../testing/open-scripts.ts";

/**
 * The field carries the id of the variable made in the setup, so the block refers to that one and
 * not to a second variable called score.
 */
const SCRIPT = `<block type="data_setvariableto" id="set" x="60" y="60">
  <field name="VARIABLE" id="score-id" variabletype="">score</field>
  <value name="VALUE"><shadow type="text"><field name="TEXT">0</field></shadow></value></block>`;

/**
 * The type takes the parameters of openScripts without the first, which is always the empty string
 * here.
 */
async function openVariable(...values: Parameters<typeof openScripts> extends [string, ...infer Rest] ? Rest : never) {
  const opened = await openScripts("", ...values);
  await opened.editor.evaluate(({ hooks, vm }) => {
    hooks.blocklyWorkspace!.getVariableMap().createVariable("score", "", "score-id");
    // Blockly sends its events with a delay. Without the flush the project would not know the
    // variable yet when its value is set.
    hooks.blockly!.Events.flush();
    vm.setVariableValue(null, "score-id", 42);
    const monitor = {
      id: "score-id",
      opcode: "data_variable",
      params: { VARIABLE: "score" },
      mode: "large",
      x: 5,
      y: 5,
    };
    vm.runtime.requestAddMonitor(monitor);
  });
  await opened.addBlocks(SCRIPT);
  // With the setup out of the undo history, one undo in a test takes back the conversion and
  // nothing else.
  await opened.editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.clearUndo());
  /** Where the variable is, what stands in it, and how it is shown on the stage. */
  const state = () =>
    opened.editor.evaluate(({ hooks, vm }) => {
      hooks.blockly!.Events.flush();
      // Looks for the holder by id, not by name, as the id must stay the same through renaming and
      // moving.
      const holder = vm.runtime.targets.find(({ variables }) => "score-id" in variables)!;
      const { isCloud, name, value } = holder.variables["score-id"]!;
      const { mode, params, spriteName, visible } = vm.runtime.getMonitorState().get("score-id")!.toObject();
      const shown = hooks.blocklyWorkspace!.getBlockById("set")!.getField("VARIABLE")!.getText();
      return [holder.getName(), name, value, isCloud, mode, params.VARIABLE, spriteName, visible, shown];
    });
  return { ...opened, state };
}

/**
 * In order: holder, name, value, cloud or not, then the monitor's mode, variable name, sprite and
 * visibility, and last the text on the block. A variable for all sprites has null as the monitor's
 * sprite.
 */
const forAll = ["Stage", "score", 42, false, "large", "score", null, true, "score"];
const forPip = ["Pip", "score", 42, false, "large", "score", "Pip", true, "score"];

test("a variable becomes the sprite's own and back, with its value, its monitor and its blocks", async () => {
  const { change, choose, editor, errors, openMenu, page, redo, state, undo, written } = await openVariable({
    "swap-local-global": {},
  });
  const before = await written();
  expect(await state()).toEqual(forAll);
  expect((await openMenu("set")).at(-2)).toBe('Convert to "For this sprite only"');
  await choose('Convert to "For this sprite only"');
  expect(await state()).toEqual(forPip);
  // The script is written exactly as before, since the block keeps its reference to the same id.
  expect(await written()).toBe(before);
  // A single undo has to bring back the holder, the value and the monitor together.
  await undo();
  expect(await state()).toEqual(forAll);
  await redo();
  expect(await state()).toEqual(forPip);
  // Scope, value and monitor must also survive saving and loading the project.
  await editor.evaluate(async ({ vm }) => vm.loadProject(await vm.saveProjectZb3("arraybuffer")));
  expect((await state()).slice(0, 8)).toEqual(forPip.slice(0, 8));
  await change("swap-local-global", { enabled: false });
  // The variable belongs to Pip at this point, so this is the label that the entry would have if
  // it were still there.
  expect(await openMenu("set")).not.toContain('Convert to "For all sprites"');
  await page.keyboard.press("Escape");
  expect(errors).toEqual([]);
});

test("the question for a new name asks for whom the variable is, and all is one step", async () => {
  const { choose, errors, page, part, state, undo } = await openVariable({
    "swap-local-global": {},
  });
  const body = part("prompt_body");
  const ask = async () => {
    await page.locator('.blocklyFlyout [data-id="score-id"]').click({ button: "right" });
    await choose("Rename or edit variable");
    await body.waitFor();
  };
  // The variable's own block is in the palette, which has to show this category before it can be
  // clicked.
  await page.locator('[data-category-id="variables"]').click();
  await ask();
  await page.getByText("Edit Variable", { exact: true }).waitFor();
  expect(await body.locator(".za-swap-local-global-hint").innerText()).toBe("Edit properties:");
  expect(await body.getByLabel("For all sprites").isChecked()).toBe(true);
  await body.getByLabel("For this sprite only").check();
  // The other inputs of the prompt have a type, so this one is the field for the name.
  await body.locator("input:not([type])").fill("points");
  await body.getByText("OK", { exact: true }).click();
  expect(await state()).toEqual(["Pip", "points", 42, false, "large", "points", "Pip", true, "points"]);
  // Renaming and moving were asked for in one prompt, and one undo takes back both.
  await undo();
  expect(await state()).toEqual(forAll);

  await ask();
  await body.getByLabel(/^Cloud variable/).check();
  // A cloud variable can't belong to one sprite, so ticking the box locks that choice. The name
  // gets the cloud sign in front, in the monitor and on the block too.
  expect(await body.getByLabel("For this sprite only").isDisabled()).toBe(true);
  await body.getByText("OK", { exact: true }).click();
  expect(await state()).toEqual(["Stage", "☁ score", 42, true, "large", "☁ score", null, true, "☁ score"]);
  await undo();
  expect(await state()).toEqual(forAll);
  expect(errors).toEqual([]);
});

test("what would take a variable away from others, or give two the same name, is refused", async () => {
  const { choose, editor, openMenu, page, state } = await openVariable({ "swap-local-global": {} });
  const texts: string[] = [];
  // An alert holds up the page until it is answered, so each one is accepted as soon as its text
  // is noted.
  page.on("dialog", (dialog) => {
    texts.push(dialog.message());
    void dialog.accept();
  });
  const convert = async (to: string) => {
    await openMenu("set");
    await choose(`Convert to "${to}"`);
    // Emptying the array means that each conversion reports only its own messages.
    return texts.splice(0);
  };
  // Sends events straight to the blocks of the stage, which can thus change while Pip is the
  // edited sprite.
  const listen = (event: object) =>
    editor.evaluate(({ vm }, sent) => vm.runtime.getTargetForStage()!.blocks.blocklyListen(sent as never), event);
  const field = '<field name="VARIABLE" id="score-id">score</field>';
  await listen({ type: "create", xml: `<block type="data_variable" id="uses">${field}</block>` });
  // Stage and Pip both have a block with this id, which makes two users and so the message that
  // lists several.
  expect(await convert("For this sprite only")).toEqual([
    "Can't convert because it's used by multiple sprites: Stage, Pip",
  ]);
  expect(await state()).toEqual(forAll);
  await listen({ type: "delete", blockId: "uses" });
  // With the block on the stage deleted, Pip is the only user left and the conversion goes
  // through.
  expect(await convert("For this sprite only")).toEqual([]);
  // The stage now has a variable with another id but the same name and type, which is what counts
  // as a conflict on the way back.
  await listen({ type: "var_create", varId: "other", varName: "score", varType: "" });
  expect(await convert("For all sprites")).toEqual([
    "Can't convert because it would conflict with variables in another sprite: Stage",
  ]);
  expect(await state()).toEqual(forPip);
});
