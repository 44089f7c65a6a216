// @bench page
import type { BlockSvg } from "blockly/core";
import { busyFrame, framesOf, reportFrames, reportWait } from "./frames.ts";
import { median } from "./run.ts";

/** Of ten commands each, three of them in a loop. */
const ROUNDS = 100;
/** How long people may wait until they have picked something up, in milliseconds. */
const GOAL = 100;

/** One script of 1,000 commands. */
function longScript(): string {
  // One counter serves all the helpers below, so no id occurs twice in the script.
  let count = 0;
  const number = (type = "math_number") =>
    `<shadow type="${type}" id="n${count++}"><field name="NUM">10</field></shadow>`;
  const text = () => `<shadow type="text" id="t${count++}"><field name="TEXT">Hello!</field></shadow>`;
  const sum = () =>
    `<block type="operator_add" id="s${count++}"><value name="NUM1">${number()}</value><value name="NUM2">${number()}</value></block>`;
  // The following block has to be nested inside this one, so the result is a function that still
  // waits for the XML of what comes next. An empty mouth or an empty next leaves its tag out
  // altogether.
  const command = (type: string, slots: Record<string, string> = {}, inside = "") => {
    const values = Object.entries(slots).map(([name, content]) => `<value name="${name}">${content}</value>`);
    const mouth = inside && `<statement name="SUBSTACK">${inside}</statement>`;
    return (next: string) =>
      `<block type="${type}" id="c${count++}">${values.join("")}${mouth}${next && `<next>${next}</next>`}</block>`;
  };
  // Works from the last command, which gets an empty next, back to the first: a, b and c become
  // a(b(c(""))).
  const stack = (commands: ((next: string) => string)[]) => commands.reduceRight((next, make) => make(next), "");
  const round = () => [
    command("motion_movesteps", { STEPS: number() }),
    command("looks_say", { MESSAGE: text() }),
    command(
      "control_repeat",
      { TIMES: number("math_whole_number") },
      stack([
        command("motion_turnright", { DEGREES: number() }),
        command("motion_changexby", { DX: number() + sum() }),
        command("looks_show"),
      ]),
    ),
    command("looks_hide"),
    command("motion_gotoxy", { X: number(), Y: number() }),
    command("looks_sayforsecs", { MESSAGE: text(), SECS: number() }),
    command("motion_turnleft", { DEGREES: number() }),
  ];
  // The hat and 100 rounds of ten commands, seven in the stack itself and three inside the loop.
  const script = stack([command("event_whenflagclicked"), ...Array.from({ length: ROUNDS }, round).flat()]);
  // With a string as its pattern, replace changes the first match only. That is the hat, the
  // outermost block, and the one that needs a place.
  return `<xml>${script.replace("<block", '<block x="40" y="40"')}</xml>`;
}

/** Sends what the mouse would; `x` and `y` are places in the window. */
const mouse = (target: EventTarget, type: string, x: number, y: number) =>
  target.dispatchEvent(
    new PointerEvent(type, {
      bubbles: true,
      cancelable: true,
      pointerId: 1,
      pointerType: "mouse",
      isPrimary: true,
      clientX: x,
      clientY: y,
      buttons: type === "pointerup" ? 0 : 1,
    }),
  );

/** What people do with a script of 1,000 commands, which should feel like one of ten. */
export default async function run(): Promise<void> {
  document.body.style.margin = "0";
  const room = document.createElement("div");
  // A fixed size keeps the room for the blocks the same, whatever window the bench runs in.
  room.style.cssText = "width: 1280px; height: 800px";
  document.body.replaceChildren(room);
  const { kit } = await import("#block-kit/index.ts");
  const { makeToolboxXML } = await import("#block-kit/toolbox-xml.ts");
  const zoom = { wheel: true, startScale: 0.675 };
  const toolbox = makeToolboxXML(false, false, "sprite");
  const workspace = kit.inject(room, { media: "data:,/", scrollbars: true, comments: true, zoom, toolbox });

  const text = longScript();
  const shown: number[] = [];
  for (let round = 0; round < 7; round++) {
    const start = performance.now();
    // Parsing the text counts as well as clearing the last round's blocks and building the new
    // ones.
    kit.Xml.clearWorkspaceAndLoadFromXml(kit.Xml.scriptsToDom(text), workspace);
    await busyFrame();
    shown.push(performance.now() - start);
    // The rest is drawn in the pauses.
    await new Promise((done) => setTimeout(done, 500));
  }
  await reportWait("showing a script of 1,000 commands", median(shown), GOAL);

  const [script] = workspace.getTopBlocks(false);
  const waits: Record<"picking it up" | "dropping it", number[]> = { "picking it up": [], "dropping it": [] };
  const steps: number[] = [];
  for (let round = 0; round < 5; round++) {
    // The place is read anew in each round, because the press has to hit the script where it lies
    // now.
    const path = script.pathObject.svgPath;
    const { left, top } = path.getBoundingClientRect();
    const [x, y] = [left + 10, top + 25];
    // The press alone moves nothing, so the first move, ten pixels each way, goes into the same
    // frame, and the time covers the start of the drag.
    const [pickedUp] = await framesOf(1, () => {
      mouse(path, "pointerdown", x, y);
      mouse(document, "pointermove", x + 10, y + 10);
    });
    // Step 29 ends at x + 126 and y + 68. The drop at x + 130 and y + 70 is the next point on the
    // same line, so letting go brings no sudden jump.
    steps.push(...(await framesOf(30, (step) => mouse(document, "pointermove", x + 10 + 4 * step, y + 10 + 2 * step))));
    const [dropped] = await framesOf(1, () => mouse(document, "pointerup", x + 130, y + 70));
    waits["picking it up"].push(pickedUp);
    // Work that the drop leaves for the next frame is part of the wait, so that frame is added.
    waits["dropping it"].push(dropped + (await busyFrame()));
    // Undoing the move lets each round start from the same place. The frame after it takes up the
    // work of the undo, which would otherwise be counted as picking up.
    workspace.undo(false);
    await busyFrame();
  }
  for (const [name, times] of Object.entries(waits))
    await reportWait(`${name}, one script of 1,000 commands`, median(times), GOAL);
  await reportFrames("dragging it, one script of 1,000 commands", steps);

  // Opening the field's editor puts the input on the page that the next line looks for, so the
  // order matters.
  const number = workspace.getAllBlocks(false).find(({ type }) => type === "math_number") as BlockSvg;
  number.getField("NUM")?.showEditor();
  const input = document.querySelector<HTMLInputElement>(".blocklyHtmlInput")!;
  const typed = await framesOf(60, (step) => {
    // The values run from 1 to 100000 and start again, so the width of the text changes with each
    // step and the block cannot keep its old size.
    input.value = String(10 ** (step % 6));
    // Setting a value from code fires no event, so the one that typing would bring is sent by
    // hand.
    input.dispatchEvent(new Event("input", { bubbles: true }));
  });
  await reportFrames("typing into it, one script of 1,000 commands", typed);
}
