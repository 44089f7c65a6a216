/*
 * Joins two scripts next to a third one, with the add-on on and then off, and compares where the
 * third one ends up.
 */
import { expect, test } from "vitest";
import { openScripts } from "../../testing/open-scripts.ts";

/**
 * The script "beside" overlaps "end", being only 12 to the right and 10 below, so Blockly would
 * push it away.
 */
const SCRIPTS = `<block type="control_delete_this_clone" id="end" x="60" y="100"/>
  <block type="control_delete_this_clone" id="beside" x="72" y="110"/>
  <block type="event_whenflagclicked" id="hat" x="60" y="300"/>`;

test("a script that joins another one leaves those beside it alone", async () => {
  const { change, drag, editor, errors, undo } = await openScripts(SCRIPTS, { "no-script-bumping": {} });
  /** Where the script beside them stands after the other two were joined. */
  const join = async () => {
    const dy = await editor.evaluate(({ hooks }) => {
      const workspace = hooks.blocklyWorkspace!;
      // Brings the lower edge of the hat block to the top of "end": at a height of 60 and a scale
      // of 0.5, (100 - 300 - 60) * 0.5 = -130 pixels.
      return (100 - 300 - workspace.getBlockById("hat")!.height) * workspace.scale;
    });
    await drag("hat", 2, dy + 2);
    const [{ x, y }, isJoined] = await editor.evaluate(async ({ hooks }) => {
      // Blockly bumps neighbours after a delay, so reading the position at once would miss it.
      await new Promise((resolve) => setTimeout(resolve, 400));
      const workspace = hooks.blocklyWorkspace!;
      const joined = workspace.getBlockById("end")!.getParent()?.id === "hat";
      return [workspace.getBlockById("beside")!.getRelativeToSurfaceXY(), joined] as const;
    });
    expect(isJoined).toBe(true);
    return [x, y];
  };
  expect(await join()).toEqual([72, 110]);
  await undo();
  await change("no-script-bumping", { enabled: false });
  expect(await join()).not.toEqual([72, 110]);
  expect(errors).toEqual([]);
});
