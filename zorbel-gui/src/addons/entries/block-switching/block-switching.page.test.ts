/*
 * Checks in a real page that entries of a block's context menu turn it into another block. The
 * first test walks the whole table of switches: it sets a block among neighbours, picks an entry,
 * and compares the type, the place, the number of blocks and the states after undo and redo. The
 * later tests take what the table does not show: arguments of custom blocks, blocks that lose an
 * input, a switch that throws, and the debugger's blocks.
 */
import { expect, test } from "vitest";
import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import type { KitConnection } from "#block-kit/blocks/connection.ts";
import type { ContextMenuItem } from "#block-kit/menus/context-menu.ts";
import { openScripts } from "../../testing/open-scripts.ts";
import { buildBlockSwitches } from "./switch-table.ts";

/** By opcode: what the entries of its menu lead to. */
const others = Object.fromEntries(
  Object.entries(buildBlockSwitches(() => true)).map(([type, entries]) => [
    type,
    entries.map(({ opcode }) => opcode ?? type),
  ]),
);

test("each block becomes each other one of its group, in its place, and one step takes it back", async () => {
  const { editor, errors } = await openScripts("", { "block-switching": {} });
  // This function runs in the browser and sees nothing of the module around it, so the table is
  // handed in as plain data. Problems are gathered instead of thrown, so one run reports them all.
  const problems = await editor.evaluate(({ hooks, store, vm }, table) => {
    for (const id of ["pen", "music"]) vm.extensionManager.loadExtensionIdSync(id);
    const kit = hooks.blockly!;
    const workspace = hooks.blocklyWorkspace!;
    workspace.getVariableMap().createVariable("message1", kit.BROADCAST_MESSAGE_VARIABLE_TYPE);
    const palette = kit.Xml.textToDom(store.getState().zorbelGui.toolbox.toolboxXML);
    /** As from the palette. */
    const make = (type: string) => {
      // The palette's XML brings the shadows and fields a user would get. Its id is removed, as
      // the same entry may be made several times in one workspace. A block the palette lacks is
      // made bare.
      const xml = palette.querySelector(`block[type="${type}"]`)?.cloneNode(true) as Element | undefined;
      xml?.removeAttribute("id");
      return kit.Xml.domToBlock(xml ?? kit.Xml.textToDom(`<block type="${type}"/>`), workspace);
    };
    // Surrounds the block so that a switch has something to lose: a block in each statement input,
    // a reporter in each value input, one block below where possible, and one above or around it.
    const fill = (block: BlockSvg) => {
      for (const { connection } of block.inputList) {
        if (connection?.type === kit.INPUT_STATEMENT) connection.connect(make("looks_nextcostume").previousConnection);
        else connection?.connect(make(connection.getCheck() ? "operator_and" : "operator_add").outputConnection);
      }
      block.nextConnection?.connect(make("looks_hide").previousConnection);
      // A block without a connection above is taken for a reporter and goes into another block: a
      // Boolean into "wait until", anything else into "say".
      if (block.previousConnection) make("looks_show").nextConnection.connect(block.previousConnection);
      else {
        const around = make(
          block.outputConnection.getCheck()?.includes("Boolean") ? "control_wait_until" : "looks_say",
        );
        around.inputList.find(({ connection }) => connection)!.connection!.connect(block.outputConnection);
      }
    };
    /** What can be typed into the inputs of a block, by their names. */
    const shadows = ({ inputList }: BlockSvg) =>
      inputList
        .flatMap(({ name, connection }) => {
          // The shadow either sits in the slot itself or, while a reporter covers it, is kept as
          // XML in coveredShadow.
          const slot = connection as KitConnection | null;
          const shadow = slot?.targetBlock()?.isShadow()
            ? slot.targetBlock()!.type
            : slot?.coveredShadow?.getAttribute("type");
          return slot ? `${name} ${shadow}` : [];
        })
        .sort()
        .join();
    const count = () => workspace.getAllBlocks(false).filter((block) => !block.isShadow()).length;
    const written = () => {
      // The kit holds its events back for a moment and the vm follows them, so they are flushed
      // first. The text joins the vm's blocks and the workspace's, so a difference in either is
      // noticed.
      kit.Events.flush();
      return (
        vm.editingTarget!.blocks.toXML(vm.editingTarget!.comments) +
        kit.Xml.domToText(kit.Xml.workspaceToDom(workspace))
      );
    };
    let items: ContextMenuItem[] = [];
    // No menu is drawn; its items are kept, so that their callbacks can be called directly.
    kit.ContextMenu.show = (_event, shown) => {
      items = shown;
    };

    const found: unknown[] = [];
    for (const [type, opcodes] of Object.entries(table)) {
      for (const [i, opcode] of opcodes.entries()) {
        workspace.clear();
        const block = make(type);
        fill(block);
        kit.renderNow();
        // The comment becomes part of the written state, so undo and redo have to keep it as well.
        block.setCommentText("note");
        const [before, blocks, parent] = [written(), count(), block.getParent()!.id];
        block.showContextMenu_(new PointerEvent("pointerdown"));
        // The addon's entries follow "Delete Block" in the order of the table, so entry i stands i
        // + 1 places after it.
        items[items.findIndex(({ text }) => text === kit.Msg.DELETE_BLOCK) + 1 + i]!.callback!();
        kit.renderNow();
        const after = written();
        // Looked up anew by the old id, because a switch may put another object in the block's
        // place but has to keep its id.
        const made = workspace.getBlockById(block.id) as BlockSvg;
        const same = [made.type, made.getParent()?.id, count(), after === before];
        // In the order of same: the new type, the same parent, as many blocks as before, and an
        // unchanged state just when the entry leads to the block's own type.
        const wanted = [opcode, parent, blocks, opcode === type];
        // With events off, the block made for comparison leaves no step to undo and does not reach
        // the vm.
        kit.Events.disable();
        const fresh = make(opcode);
        kit.Events.enable();
        // Shadows come from the palette's XML, so they are compared only where the palette has
        // both blocks.
        if (palette.querySelector(`block[type="${type}"]`) && palette.querySelector(`block[type="${opcode}"]`)) {
          same.push(shadows(made));
          wanted.push(shadows(fresh));
        }
        kit.Events.disable();
        fresh.dispose();
        kit.Events.enable();
        // An entry that leads to the same type makes no step, and undoing then would take back the
        // setup instead. The argument false means undo, true means redo.
        if (opcode !== type) workspace.undo(false);
        same.push(written());
        wanted.push(before);
        if (opcode !== type) workspace.undo(true);
        same.push(written());
        wanted.push(after);
        for (const [j, value] of same.entries()) {
          const [is, should] = [value, wanted[j]].map(String);
          // Cuts out 100 letters around the first difference: at letter 130 the excerpt runs from
          // 80 to 180.
          const at = Math.max(0, [...is!].findIndex((letter, place) => letter !== should![place]) - 50);
          if (is !== should) found.push([type, opcode, is!.slice(at, at + 100), should!.slice(at, at + 100)]);
        }
      }
    }
    return found;
  }, others);
  expect(problems).toEqual([]);
  expect(errors).toEqual([]);
});

/**
 * A say block with an argument reporter in it; the field VALUE holds the name that a switch
 * replaces.
 */
const argument = (name: string, id: string, kind = "string_number") =>
  `<block type="looks_say"><value name="MESSAGE"><shadow type="text"><field name="TEXT"></field></shadow>
  <block type="argument_reporter_${kind}" id="${id}"><field name="VALUE">${name}</field></block></value></block>`;
/**
 * The names serve as argument ids too. The body hangs below the head, which puts its reporters
 * inside the definition.
 */
const definition = (code: string, names: string[], y: number, body = "") =>
  `<block type="procedures_definition" x="60" y="${y}"><statement name="custom_block"><shadow type="procedures_prototype">
  <mutation proccode="${code}" argumentids='${JSON.stringify(names)}' argumentnames='${JSON.stringify(names)}'
  argumentdefaults='${JSON.stringify(names.map(() => ""))}' warp="false"/></shadow></statement><next>${body}</next></block>`;

test("an argument becomes another one of its kind", async () => {
  // "inside" belongs to the first definition, while "outside" lies loose on the workspace. The
  // replace reaches the first "<block" alone, so the say block gets the position and not the
  // reporter in it.
  const { change, choose, openMenu, page, written } = await openScripts(
    definition("jump %s high %b for %s", ["how", "really", "long"], 40, argument("how", "inside")) +
      definition("wait %s", ["what"], 160) +
      argument("how", "outside").replace("<block", '<block x="60" y="260"'),
    { "block-switching": {} },
  );
  /** What the menu offers beside the kit's own entries. */
  const offered = async (id: string) => {
    const items = await openMenu(id);
    // Takes what stands between "Delete Block" and the last entry, which is not the addon's.
    return items.slice(items.indexOf("Delete Block") + 1, -1);
  };
  // Outside a definition there are no arguments to choose from by default.
  expect(await offered("outside")).toEqual([]);
  await page.keyboard.press("Escape");
  // "really" is a Boolean and stays out; the block's own name is offered too while noop is on.
  expect(await offered("inside")).toEqual(["how", "long"]);
  await choose("long");
  expect(await written()).toMatch(/"inside"[^>]*><field name="VALUE">long</);
  // Now the names of both definitions count, and the block's own is left out: how, long and what
  // without "how" gives long and what.
  await change("block-switching", { customargsmode: "all", noop: false });
  expect(await offered("outside")).toEqual(["long", "what"]);
  await page.keyboard.press("Escape");
  await change("block-switching", { customargs: false });
  expect(await offered("inside")).toEqual([]);
});

test("what the other block has no room for stays as a loose stack, and a switch that fails changes nothing", async () => {
  const { choose, editor, errors, openMenu, page, scripts, undo, written } = await openScripts(
    `<block type="control_repeat_until" id="loop" x="60" y="60"><value name="CONDITION"><block type="operator_not"/></value>
    <statement name="SUBSTACK"><block type="looks_show"/></statement>
    <next><block type="looks_hide"><next><block type="control_if_else" id="if"><statement name="SUBSTACK2">
    <block type="looks_nextcostume"><next><block type="looks_nextbackdrop"/></next></block></statement></block></next></block></next>
    </block>`,
    { "block-switching": {} },
  );
  const before = await written();
  await openMenu("loop");
  await choose("forever");
  // "forever" has no condition and nothing can follow it, so the "not" and the blocks below come
  // loose. Both sides are sorted, as the order of the scripts does not matter.
  expect((await scripts()).toSorted()).toEqual(["forever", "hide if_else", "not"]);
  await undo();
  expect(await written()).toBe(before);
  await openMenu("if");
  await choose("if");
  // "if" has no second branch; the two blocks from there stay joined as one stack.
  expect((await scripts()).toSorted()).toEqual(["nextcostume nextbackdrop", "repeat_until hide if"]);
  await undo();

  await editor.evaluate(({ hooks }) => {
    // From here on making a control_if throws, which breaks the switch off halfway.
    (hooks.blockly!.Blocks.control_if as { init(): void }).init = () => {
      throw new Error("on purpose");
    };
  });
  await openMenu("if");
  await choose("if");
  expect(await written()).toBe(before);
  // The undo before took back the last step, so anything on the stack now would be left over from
  // the failed switch.
  expect(await editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.getUndoStack().length)).toBe(0);
  await page.keyboard.press("Escape");
  // The failure is still reported, and once.
  expect(errors).toEqual(["Error: on purpose"]);
});

test("the debugger's blocks become each other", async () => {
  // The debugger's blocks are calls of custom blocks, told by a proccode with the name between
  // pairs of zero-width spaces.
  const codeOf = (name: string) => `\u200b\u200b${name}\u200b\u200b %s`;
  const { change, choose, openMenu, page, undo, written } = await openScripts(
    `<block type="procedures_call" id="call" x="60" y="60"><mutation proccode="${codeOf("log")}" argumentids='["arg0"]'
    warp="false"/><value name="arg0"><shadow type="text"><field name="TEXT">here</field></shadow></value></block>`,
    { "block-switching": {}, debugger: {} },
  );
  const before = await written();
  // The three entries before the last one are the addon's; the block's own "log" is among them.
  expect((await openMenu("call")).slice(-4, -1)).toEqual(["log", "warn", "error"]);
  await choose("error");
  // Nothing but the proccode may change: the id, the position and the typed text stay.
  expect(await written()).toBe(before.replace(codeOf("log"), codeOf("error")));
  await undo();
  expect(await written()).toBe(before);
  // The setting za governs these entries, so they go while the addon itself stays on.
  await change("block-switching", { za: false });
  expect(await openMenu("call")).not.toContain("warn");
  await page.keyboard.press("Escape");
});
