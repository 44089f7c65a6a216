/*
 * Sets up a runtime with one sprite, Pip, and shows its scripts in the workspace that the page
 * provides. From then on changes in the workspace reach the runtime through blockListener, while
 * others plays a change from somebody else in the other direction. The project must be loaded
 * before the sprite and its XML can be read, so isReady is put on window last, for tests to wait
 * for.
 */
import type { WorkspaceSvg } from "blockly/core";
import type { Kit } from "#block-kit/kit.ts";
import { type Block, buildProject, call, define, get, parameter, set } from "#runtime/testing/build.ts";
import { seededRandom } from "#runtime/testing/random-scripts.ts";
import { VirtualMachine } from "#runtime/vm.ts";
import { AddonHooks } from "../../lib/addon-hooks.ts";
import { codeHooks } from "../../lib/editor-hooks/code.ts";
import { showInCodeArea } from "../scripts/code-area.ts";
import { scriptMoves } from "./random-edits.ts";

// Loaded by page tests into a page with a code area, which then shows the scripts of a sprite that others work on too.

const { kit, workspace } = globalThis as unknown as { kit: Kit; workspace: WorkspaceSvg };
const vm = new VirtualMachine();
const flag: Block = ["event_whenflagclicked"];
const move: Block = ["motion_movesteps", { STEPS: get("speed") }];
const scripts = [
  [
    flag,
    set("speed", 0),
    ["control_repeat", { TIMES: 10, SUBSTACK: [move] }] as Block,
    ["looks_say", { MESSAGE: "hi" }] as Block,
  ],
  [define("jump %s", ["height"]), ["motion_changeyby", { DY: parameter("height") }] as Block],
  [["event_whenkeypressed", { KEY_OPTION: "space" }] as Block, call("jump %s", 10)],
];
await vm.loadProject(buildProject({ Pip: { scripts, variables: { speed: 3 } } }));
const pip = vm.editingTarget!;
// Puts the three scripts below each other, at y 60, 320 and 580.
for (const [i, id] of pip.blocks._scripts.entries()) pip.blocks.update(id, { x: 40, y: 60 + 260 * i });
kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.textToDom(vm.workspaceXml()), workspace);
// Filling the workspace must not be a step that the user can undo.
workspace.clearUndo();
workspace.addChangeListener(vm.blockListener as never);
AddonHooks.blockly = kit;
codeHooks.provide({
  showEditsOfOthers: (_id, events) => kit.showEditsOfOthers(workspace, events),
  heldBlock: () => kit.heldBlock(workspace),
});

/** What came back because the user had it in his hand. */
const claimed: string[] = [];

/** Somebody else changes the scripts. */
function others(change: () => void): void {
  // Blockly holds events back for a moment; what the user did before has to be dealt with before
  // the others' change.
  kit.Events.flush();
  showInCodeArea(vm, change, (target, events) => {
    // Besides being noted for the test, these events go into the sprite's blocks, so that the
    // runtime follows what came back.
    claimed.push(...events.map(({ type }) => type));
    for (const event of events) target.blocks.blocklyListen(event);
  });
}

Object.assign(window, { vm, pip, others, claimed, scriptMoves, seededRandom, isReady: true });
