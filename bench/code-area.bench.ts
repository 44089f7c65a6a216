// @bench page
import * as Blockly from "blockly/core";
import { DISPLAY_FRAME, framesOf, reportFrames } from "./frames.ts";
import { median, report, time } from "./run.ts";

const BLOCKS = 10_000;
/** Blocks in one script below, menus and numbers in slots included. */
const PER_SCRIPT = 20;

/** One script as people write it; `n` keeps the ids apart. */
const script = (n: number): string => {
  const number = (id: string, type = "math_number") =>
    `<shadow type="${type}" id="${id}${n}"><field name="NUM">10</field></shadow>`;
  const text = (id: string) => `<shadow type="text" id="${id}${n}"><field name="TEXT">Hello!</field></shadow>`;
  // An empty `next` leaves out the `<next>` element, which ends a stack. As each command holds its
  // follower inside it, a stack is built from its last command up to its top.
  const command = (type: string, id: string, slots: string, next: string) =>
    `<block type="${type}" id="${id}${n}">${slots}${next && `<next>${next}</next>`}</block>`;
  const value = (name: string, content: string) => `<value name="${name}">${content}</value>`;
  const sum = `<block type="operator_add" id="s${n}">${value("NUM1", number("e"))}${value("NUM2", number("f"))}</block>`;
  const turn = command("motion_turnright", "t", value("DEGREES", number("d")), "");
  // STEPS gets a shadow number and the sum together: the sum sits in the slot, and the shadow
  // returns there if the sum is taken away.
  const body = command("motion_movesteps", "m", value("STEPS", number("c") + sum), turn);
  const last = command("looks_sayforsecs", "y", value("MESSAGE", text("g")) + value("SECS", number("h")), "");
  const show = command("looks_show", "w", "", command("looks_hide", "x", "", last));
  const loop = `${value("TIMES", number("b", "math_whole_number"))}<statement name="SUBSTACK">${body}</statement>`;
  const repeat = command("control_repeat", "r", loop, show);
  const say = command("looks_say", "a", value("MESSAGE", text("i")), repeat);
  // Twenty scripts stand in a row, 420 apart, and the rows are 460 apart. Script 21 lands at x =
  // 420, y = 460 and the last one, 499, at x = 7980, y = 11040, so most of them begin outside the
  // view.
  const [x, y] = [(n % 20) * 420, Math.floor(n / 20) * 460];
  const top = command("event_whenflagclicked", "k", "", say);
  // A string pattern replaces only its first match. That is the outermost block, so the blocks
  // nested in it get no position.
  return top.replace("<block", `<block x="${x}" y="${y}"`);
};
const project = `<xml>${Array.from({ length: BLOCKS / PER_SCRIPT }, (_, n) => script(n)).join("")}</xml>`;

/** The same blocks as plain definitions of the library. */
const definitions = [
  { type: "event_whenflagclicked", message0: "when flag clicked", nextStatement: null },
  ...["looks_show", "looks_hide"].map((type) => ({
    type,
    message0: type,
    previousStatement: null,
    nextStatement: null,
  })),
  ...[
    ["motion_movesteps", "move %1 steps", "STEPS"],
    ["motion_turnright", "turn %1 degrees", "DEGREES"],
    ["looks_say", "say %1", "MESSAGE"],
    ["looks_sayforsecs", "say %1 for %2 seconds", "MESSAGE", "SECS"],
    ["control_repeat", "repeat %1", "TIMES"],
  ].map(([type, message0, ...names]) => ({
    type,
    message0,
    args0: names.map((name) => ({ type: "input_value", name })),
    ...(type === "control_repeat" && { message1: "%1", args1: [{ type: "input_statement", name: "SUBSTACK" }] }),
    inputsInline: true,
    previousStatement: null,
    nextStatement: null,
  })),
  {
    type: "operator_add",
    message0: "%1 + %2",
    args0: ["NUM1", "NUM2"].map((name) => ({ type: "input_value", name })),
    inputsInline: true,
    output: null,
  },
  ...["math_number", "math_whole_number"].map((type) => ({
    type,
    message0: "%1",
    args0: [{ type: "field_number", name: "NUM" }],
    output: null,
  })),
  { type: "text", message0: "%1", args0: [{ type: "field_input", name: "TEXT" }], output: null },
];

/** Pictures are no part of what is measured. */
const media = "data:,/";

const frame = () => new Promise<number>((done) => requestAnimationFrame(done));

function makeRoom(): HTMLElement {
  document.body.style.margin = "0";
  const room = document.createElement("div");
  // A fixed size gives both libraries the same area to fill, whatever the size of the browser
  // window.
  room.style.cssText = "width: 1280px; height: 800px";
  document.body.replaceChildren(room);
  return room;
}

/** Time until the scripts are on the screen, the median of some rounds. */
async function opening(load: () => void): Promise<number> {
  const times: number[] = [];
  for (let round = 0; round < 5; round++) {
    // From the second round on, `load` also has to clear the blocks of the round before, and that
    // time is included.
    times.push(
      await time(async () => {
        load();
        await frame();
        // The first callback still runs before its frame is painted. The second one can come only
        // after that, so the wait covers the drawing.
        await frame();
      }),
    );
  }
  return median(times);
}

async function openWithLibrary(): Promise<number> {
  Blockly.defineBlocksWithJsonArray(definitions);
  const options = { renderer: "zelos", media, sounds: false, scrollbars: true, trashcan: false };
  const workspace = Blockly.inject(makeRoom(), options);
  const result = await opening(() => {
    // Keeps the library from firing events for the blocks that are removed and created. Disabling
    // is counted, so it needs exactly one matching enable after the load.
    Blockly.Events.disable();
    Blockly.Xml.clearWorkspaceAndLoadFromXml(Blockly.utils.xml.textToDom(project), workspace);
    Blockly.Events.enable();
  });
  workspace.dispose();
  // Definitions belong to the whole library and outlive the workspace, so they are removed one by
  // one before the kit is loaded into the same page.
  for (const { type } of definitions) delete Blockly.Blocks[type];
  return result;
}

/** The frames of many turns of the wheel. */
const turning = (workspace: Blockly.WorkspaceSvg, turn: (step: number) => WheelEventInit): Promise<number[]> =>
  framesOf(60, (step) => {
    // An event object is made for each step, with the deltas that `turn` gives for it. It has to
    // bubble, because it is sent to the canvas and listeners may sit on the elements around it.
    const wheel = new WheelEvent("wheel", { ...turn(step), bubbles: true, cancelable: true });
    workspace.getCanvas().dispatchEvent(wheel);
  });

export default async function run(): Promise<void> {
  const reference = await openWithLibrary();
  // The library leaves a timer for each block behind, and much memory.
  await new Promise((done) => setTimeout(done, 1000));
  (globalThis as { gc?(): void }).gc?.();
  // Only now: the kit changes the library for the whole page.
  const { kit } = await import("#block-kit/index.ts");
  const { makeToolboxXML } = await import("#block-kit/toolbox-xml.ts");
  const toolbox = makeToolboxXML(false, false, "sprite");
  const zoom = { wheel: true, startScale: 0.675 };
  const workspace = kit.inject(makeRoom(), { media, scrollbars: true, zoom, toolbox });
  const ours = await opening(() => kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.scriptsToDom(project), workspace));
  report(`opening a code area of ${BLOCKS} blocks`, { ours, reference, goal: 0.5 });

  // At once, while most of it is not drawn yet.
  await reportFrames(
    `scrolling right after opening ${BLOCKS} blocks`,
    await turning(workspace, () => ({ deltaX: 30, deltaY: 60 })),
  );

  // Out and in again, as far as the buttons go in a few presses.
  const zooming = await turning(workspace, (step) => ({ ctrlKey: true, deltaY: step % 30 < 15 ? 10 : -10 }));
  // Steps 0 to 14 turned the wheel by 10 and steps 15 to 29 by -10, and 60 steps do this twice, so
  // the turns add up to zero.
  await reportFrames(`zooming ${BLOCKS} blocks`, zooming);

  const rebuild: number[] = [];
  for (let i = 0; i < 9; i++) {
    // With events off, adding the variable announces nothing that could refresh the palette before
    // the clock starts. Each round uses a new name, so the palette has one more variable to show
    // each time.
    kit.Events.disable();
    workspace.getVariableMap().createVariable(`variable ${i}`);
    kit.Events.enable();
    rebuild.push(await time(() => workspace.getToolbox()?.refreshSelection()));
  }
  report("filling the palette after a new variable, against a display frame", {
    ours: median(rebuild),
    reference: DISPLAY_FRAME,
    goal: 1,
  });
}
