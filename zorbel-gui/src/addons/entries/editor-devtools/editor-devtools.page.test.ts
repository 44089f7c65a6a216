/*
 * Drives the addon through context menus, keys and dialogs in a real editor, and compares what the
 * runtime then holds. `open` wraps the editor with helpers that answer dialogs, choose menu
 * entries and read scripts or the whole sprite. Most block tests share one pattern: add blocks
 * from XML, act, compare, then undo once to show that the action was a single step. The costume
 * test uses `openEditor` directly.
 */
import { expect, test } from "vitest";
import { type Look, openEditor } from "../../testing/open-editor.ts";

const ID = "editor-devtools";

/**
 * Following blocks are nested inside `next`, so the innermost call makes the last block of the
 * script.
 */
const command = (type: string, id: string, next = "", place = "") =>
  `<block type="${type}" id="${id}" ${place}>${next && `<next>${next}</next>`}</block>`;
const STACK = command(
  "looks_show",
  "a",
  command("looks_hide", "b", command("motion_ifonedgebounce", "c")),
  'x="20" y="20"',
);

/**
 * Returns what `openEditor` gives along with the helpers. `answers` and `dialogs` are live
 * objects: tests fill the one before an action and read the other after it.
 */
async function open(look: Look = {}) {
  const opened = await openEditor({ [ID]: {} }, look);
  const { editor, page } = opened;
  const dialogs: string[] = [];
  /** By the beginning of the question. Others are answered with "no". */
  const answers: Record<string, string> = {};
  // A dialog can be answered just once, so listeners that are already there have to go first.
  page.removeAllListeners("dialog");
  page.on("dialog", async (dialog) => {
    if (dialog.type() === "beforeunload") return dialog.accept();
    dialogs.push(dialog.message());
    const wanted = Object.keys(answers).find((start) => dialog.message().startsWith(start));
    // A falsy answer accepts without a text, as a plain question needs. A word is typed into a
    // prompt.
    await (wanted === undefined ? dialog.dismiss() : dialog.accept(answers[wanted] || undefined));
  });
  return {
    ...opened,
    answers,
    dialogs,
    // Without an id, the menu of the empty workspace is opened.
    choose: async (id: string | null, entry: string) => {
      // Child groups with a `data-id` are nested blocks. Leaving them out makes the click land on
      // a text of this block itself.
      if (id)
        await page
          .locator(`.blocklyBlockCanvas [data-id="${id}"] > g:not([data-id]) text`)
          .first()
          .click({ button: "right" });
      else {
        const { height, width, x, y } = (await page.locator(".injectionDiv").first().boundingBox())!;
        // Scripts begin on the right in Arabic, so the free room is on the left there.
        const beside = look.locale === "ar" ? 100 : width - 100;
        await page.mouse.click(x + beside, y + height - 30, { button: "right" });
      }
      await page.locator(".blocklyContextMenu").getByText(entry, { exact: true }).click();
    },
    /** What stands free, as the runtime knows it: the commands of a script and where it stands. */
    scripts: () =>
      editor.evaluate(({ hooks, vm }) => {
        // Changes reach the runtime as queued events. Without the flush it might still hold the
        // state before the last action.
        hooks.blockly!.Events.flush();
        const { blocks } = vm.editingTarget!;
        return blocks.getScripts().map((top) => {
          const opcodes = [];
          for (let id: string | null = top; id; id = blocks.getNextBlock(id)) opcodes.push(blocks.getBlock(id)!.opcode);
          const { x, y } = blocks.getBlock(top)!;
          return `${opcodes.join()} ${Math.round(x!)} ${Math.round(y!)}`;
        });
      }),
    // The blocks, comments and variables of the first sprite, which comes after the stage in the
    // saved project. As plain data, the states before and after an undo can be compared whole.
    project: () =>
      editor.evaluate(({ hooks, vm }) => {
        hooks.blockly!.Events.flush();
        const { blocks, comments, variables } = JSON.parse(vm.toJSON()).targets[1];
        return { blocks, comments, variables };
      }),
  };
}

// Cleans up twice from the same state, first declining both questions and then accepting them,
// with one undo after each.
test.each<Look>([{}, { windows: false, locale: "ar", theme: "dark" }])(
  "a clean-up stands scripts in columns, clears what nobody needs, and is one step, %j",
  async (look) => {
    const { addBlocks, answers, choose, dialogs, editor, errors, page, project, scripts } = await open(look);
    // Three local variables: `old` is used nowhere, `hp` just by name through `sensing_of`, and
    // `used` by a reporter that lies about.
    await editor.evaluate(({ hooks, vm }) => {
      const workspace = hooks.blocklyWorkspace as any;
      workspace.createVariable("old", "", "old-id", true);
      workspace.createVariable("hp", "", "hp-id", true);
      workspace.createVariable("used", "", "used-id", true);
      hooks.blockly!.Events.flush();
      // Undo has to bring back this value along with the variable. The flush above comes first
      // because the runtime learns of the variable through an event.
      vm.editingTarget!.variables["old-id"]!.value = "kept";
    });
    // The scripts at 20 and 150 are less than 256 apart and share a column, while the one at 500
    // begins another. The last two blocks are loose reporters.
    await addBlocks(
      `${STACK}<block type="looks_say" id="d" x="150" y="400"><value name="MESSAGE">
        <block type="sensing_of"><field name="PROPERTY">hp</field></block></value></block>
      <block type="looks_hide" id="e" x="500" y="-70"><comment id="note" x="900" y="300" w="200" h="200">Why?</comment></block>
      <block type="data_variable" id="f" x="30" y="200"><field name="VARIABLE" id="used-id">used</field></block>
      <block type="motion_xposition" id="g" x="60" y="200"/>`,
    );
    const before = await project();
    const entry = "Clean up Blocks +";
    await choose(null, entry);
    await expect.poll(() => dialogs).toHaveLength(2);
    // `splice` empties the list, so that the next wait for two dialogs counts new ones.
    expect(dialogs.splice(0)).toEqual([
      "Developer tools: Delete 2 orphaned reporter blocks?",
      "Developer tools: Delete 1 unused local variable? Here it is:\nold",
    ]);
    // Declined, they are the first column.
    const height = await editor.evaluate(
      ({ hooks }) =>
        hooks.blocklyWorkspace!.getBlockById("a")!.getRootBlock() &&
        (hooks.blocklyWorkspace!.getBlockById("a") as any).getHeightWidth().height,
    );
    const places = (await scripts()).map((script) => script.split(" "));
    // The last two entries are the declined reporters, and 48 is where the first column begins.
    expect(places.slice(3).map(([, x]) => x)).toEqual(["48", "48"]);
    // The second script stands below the first by that one's height and the gap of 72.
    expect(Number(places[1]![2]) - Number(places[0]![2])).toBe(Math.round(height + 72));
    await page.keyboard.press("Control+z");
    await expect.poll(project).toEqual(before);

    // This beginning fits both questions, so the reporters and the variables are deleted.
    Object.assign(answers, { "Developer tools": "" });
    await choose(null, entry);
    await expect.poll(() => dialogs).toHaveLength(2);
    // `used` has joined the list because the reporter that used it went with the first question.
    expect(dialogs[1]).toBe("Developer tools: Delete 2 unused local variables? Here they are:\nold, used");
    expect((await scripts()).map((script) => script.split(" ")[1])).toEqual(["48", "48", expect.any(String)]);
    expect(Object.keys((await project()).variables)).toEqual(["hp-id"]);
    // The variables go in a later timeout, yet one undo restores them too, as they were deleted
    // under the same event group.
    await page.keyboard.press("Control+z");
    await expect.poll(project).toEqual(before);
    expect(errors).toEqual([]);
  },
);

// The comments all start at the same spot, so any distance between them comes from the clean-up.
test("a clean-up stands the comments of a script below one another beside it, and the next script below them", async () => {
  const { addBlocks, choose, editor } = await open();
  // `replace` with a string changes the first `>` alone, which ends this block's own opening tag.
  // Comments of nested blocks stay as they are.
  const noted = (type: string, id: string, next = "", place = "") =>
    command(type, id, next, place).replace(
      ">",
      `><comment id="on ${id}" x="700" y="9" w="200" h="200">${id}</comment>`,
    );
  const script = (ids: string, y: number) =>
    noted("looks_show", ids[0]!, noted("looks_hide", ids[1]!, noted("looks_show", ids[2]!)), `x="20" y="${y}"`);
  await addBlocks(script("abc", 20) + script("def", 300));
  await choose(null, "Clean up Blocks +");
  const distances = () =>
    editor.evaluate(({ hooks }) => {
      const workspace = hooks.blocklyWorkspace as any;
      const tops = [..."abcdef"].map((id) => workspace.getCommentById(`on ${id}`).getXY().y);
      // A comment is 200 high, so a distance from 200 up to 300 means below without overlap. Any
      // other distance is returned as a number, to be seen when the test fails.
      return tops.slice(1).map((top, i) => (top - tops[i] >= 200 && top - tops[i] < 300 ? "below" : top - tops[i]));
    });
  // Six comments have five distances, the third of which leads from one script to the next.
  await expect.poll(distances).toEqual(Array(5).fill("below"));
});

test("one block of a stack is copied, cut and pasted where the mouse is", async () => {
  const { addBlocks, change, choose, errors, page, scripts } = await open();
  await addBlocks(STACK);
  const [whole] = await scripts();
  await choose("b", "Copy Block");
  expect(await scripts()).toEqual([whole]);
  await choose(null, "Paste");
  const area = (await page.locator(".injectionDiv").first().boundingBox())!;
  const [x, y] = [area.x + area.width - 150, area.y + 300];
  // Looks for the top block other than `a`, and allows its middle to be 3 pixels off.
  const isUnderMouse = async () => {
    const made = page
      .locator(".blocklyBlockCanvas")
      .first()
      .locator('> .blocklyDraggable:not([data-id="a"]) > .blocklyPath');
    const box = (await made.boundingBox())!;
    return Math.abs(box.x + box.width / 2 - x) < 3 && Math.abs(box.y + box.height / 2 - y) < 3;
  };
  // The paste came from the menu, so the mouse moves away from there first. The click puts the
  // block down.
  await page.mouse.move(x, y, { steps: 3 });
  await page.mouse.click(x, y);
  await expect.poll(scripts).toEqual([whole, expect.stringMatching(/^looks_hide /)]);
  expect(await isUnderMouse()).toBe(true);
  await page.keyboard.press("Control+z");
  await expect.poll(scripts).toEqual([whole]);

  await choose("b", "Cut Block");
  // The blocks above and below the cut one are joined again.
  await expect.poll(scripts).toEqual(["looks_show,motion_ifonedgebounce 20 20"]);
  await page.keyboard.press("Control+z");
  await expect.poll(scripts).toEqual([whole]);

  // Takes the block and those below it, but not the one above.
  await choose("b", "Copy All");
  await page.mouse.move(x, y);
  await page.keyboard.press("Control+v");
  await page.mouse.click(x, y);
  await expect.poll(scripts).toEqual([whole, expect.stringMatching(/^looks_hide,motion_ifonedgebounce /)]);
  await page.keyboard.press("Control+z");
  // With both settings off, the paste needs no click and doesn't land under the mouse.
  await change(ID, { enablePasteBlocksAtMouse: false, enableCleanUpPlus: false });
  await page.keyboard.press("Control+v");
  await expect.poll(scripts).toHaveLength(2);
  expect(await isUnderMouse()).toBe(false);
  await choose(null, "Clean up Blocks");
  // The plain clean-up begins at 0 0, not at the 48 64 of the addon's columns.
  await expect.poll(async () => (await scripts())[0]).toMatch(/ 0 0$/);
  expect(errors).toEqual([]);
});

test("variables are swapped in the whole sprite, and a script gets room", async () => {
  const { addBlocks, answers, choose, dialogs, editor, errors, page, scripts } = await open();
  await editor.evaluate(({ hooks }) => {
    // The name serves as the id too, so `uses` can look a variable up by its name.
    for (const name of ["one", "two"]) hooks.blocklyWorkspace!.createVariable(name, "", name);
    hooks.blocklyWorkspace!.createVariable("things", "list", "things");
  });
  // Uses the variable twice, in its own field and in the reporter it is set to. Two such blocks
  // make the 4 uses counted below.
  const set = (id: string, y: number) =>
    `<block type="data_setvariableto" id="${id}" x="20" y="${y}"><field name="VARIABLE" id="one">one</field>
      <value name="VALUE"><block type="data_variable"><field name="VARIABLE" id="one">one</field></block></value></block>`;
  await addBlocks(
    `${set("a", 20)}${set("b", 120)}<block type="data_showlist" id="c" x="20" y="200"><field name="LIST" id="things">things</field></block>`,
  );
  const uses = (name: string) =>
    editor.evaluate(
      ({ hooks }, id) => (hooks.blocklyWorkspace!.getVariableMap() as any).getVariableUsesById(id).length,
      name,
    );
  answers["Developer tools: Switch all one"] = "two";
  await choose("a", "Swap variables in Sprite");
  await expect.poll(() => uses("two")).toBe(4);
  await page.keyboard.press("Control+z");
  await expect.poll(() => uses("one")).toBe(4);

  // `two` exists, but not as a list, so the swap is refused and `things` keeps its one use.
  answers["Developer tools: Switch all things"] = "two";
  await choose("c", "Swap lists in Sprite");
  await expect.poll(() => dialogs.at(-1)).toBe("That variable does not exist...");
  expect(await uses("things")).toBe(1);

  const boxOf = async () => (await page.locator('.blocklyBlockCanvas [data-id="b"]').boundingBox())!;
  const before = await boxOf();
  await choose("b", "Make Space");
  const [, b, c] = (await scripts()).map((script) => Number(script.split(" ")[2]));
  // The chosen script's height comes on top of the 480 kept free below it.
  expect(c! - b!).toBeGreaterThan(480);
  // The script may have moved in the workspace, but the view scrolls along, so on the screen it
  // stays within 2 pixels.
  await expect.poll(async () => Math.hypot((await boxOf()).x - before.x, (await boxOf()).y - before.y)).toBeLessThan(2);
  expect(errors).toEqual([]);
});

test("Ctrl with an arrow key chooses the next costume, and stops at the last", async () => {
  const { dispatch, editor, errors, page, part } = await openEditor({ [ID]: {} });
  // Two copies make sure that there are at least three costumes to step through.
  await editor.evaluate(async ({ vm }) => {
    for (let i = 0; i < 2; i++) await vm.duplicateCostume(0);
  });
  await dispatch({ type: "zorbel-gui/navigation/ACTIVATE_TAB", activeTabIndex: 1 });
  const tile = part("asset-panel_wrapper").locator('[class*="sprite-selector-item_is-selected"]');
  await tile.click();
  const names = await editor.evaluate(({ vm }) => vm.editingTarget!.getCostumes().map(({ name }) => name));
  await part("asset-panel_wrapper").locator('[class*="sprite-selector-item_sprite-name"]').first().click();
  // The first row presses Left on the first costume, which has to stay chosen.
  for (const [key, index] of [
    ["Left", 0],
    ["Right", 1],
    ["Right", 2],
    ["Right", names.length - 1],
  ] as const) {
    // For the last costume there are more presses than costumes left, so the choice has to stop
    // there.
    for (let i = 0; i < (index === names.length - 1 ? names.length : 1); i++)
      await page.keyboard.press(`Control+Arrow${key}`);
    await expect.poll(() => tile.innerText()).toContain(names[index]);
  }
  expect(errors).toEqual([]);
});
