// @bench page
import { refreshAllBlocks } from "#gui/addons/shared/refresh-all-blocks.ts";
import { showEditor } from "#gui/addons/testing/editor.tsx";
import { AddonHooks } from "#gui/lib/addon-hooks.ts";
import { reportWait } from "./frames.ts";
import { median, time } from "./run.ts";

const SCRIPTS = 1000;

/** Ten blocks, what is typed into them included. */
const script = (n: number): string => {
  const number = '<shadow type="math_number"><field name="NUM">10</field></shadow>';
  const move = `<block type="motion_movesteps"><value name="STEPS">${number}</value></block>`;
  const turn = `<block type="motion_turnright"><value name="DEGREES">${number}</value><next>${move}</next></block>`;
  const loop = `<block type="control_repeat"><value name="TIMES">${number}</value><statement name="SUBSTACK">${turn}</statement></block>`;
  const wait = `<block type="control_wait"><value name="DURATION">${number}</value><next>${loop}</next></block>`;
  const [x, y] = [(n % 30) * 320, Math.floor(n / 30) * 320];
  return `<block type="event_whenflagclicked" x="${x}" y="${y}"><next>${wait}</next></block>`;
};

/** How long after a change of shapes, texts or colours all blocks have it, in a large project. */
export default async function run(): Promise<void> {
  await showEditor();
  const { blockly: kit, blocklyWorkspace: workspace } = AddonHooks;
  const text = Array.from({ length: SCRIPTS }, (_, n) => script(n)).join("");
  kit!.Xml.domToWorkspace(kit!.Xml.textToDom(`<xml>${text}</xml>`), workspace!);
  kit!.Events.flush();
  const times: number[] = [];
  for (let round = 0; round < 7; round++) {
    // All blocks are there again by then.
    await new Promise((resolve) => setTimeout(resolve, 2000));
    times.push(
      await time(async () => {
        refreshAllBlocks();
        // Drawn in the next frame, and on the screen with the one after it.
        for (let i = 0; i < 2; i++) await new Promise((resolve) => requestAnimationFrame(resolve));
      }),
    );
  }
  await reportWait(`drawing ${10 * SCRIPTS} blocks and the palette anew`, median(times), 200);
}
