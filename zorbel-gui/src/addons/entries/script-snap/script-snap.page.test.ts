/*
 * Drags scripts in a left-to-right and a right-to-left language and checks that they come to rest
 * at a dot of the grid. It goes on through undo, another spacing and the add-on switched off, and
 * ends with a change of language, after which snapping must still be on.
 */
import { expect, test } from "vitest";
import { openScripts } from "../../testing/open-scripts.ts";

const SCRIPT = `<block type="looks_show" id="one" x="60" y="60"><next><block type="looks_hide" id="two"/></next></block>`;

test.each([{}, { locale: "ar" }] as const)("dropped scripts stand at the dots, %j", async (look) => {
  const opened = await openScripts(SCRIPT, { "script-snap": { grid: 24 } }, look);
  const { change, dispatch, drag, editor, errors, undo, written } = opened;
  // Turns the sideways drags to the left for the right-to-left language.
  const side = "locale" in look ? -1 : 1;
  const before = await written();
  const place = (id: string) =>
    editor.evaluate(({ hooks, vm }, block) => {
      hooks.blockly!.Events.flush();
      const { x, y } = vm.editingTarget!.blocks.getBlock(block)!;
      return [x!, y!];
    }, id);
  const isAtDot = async (id: string, spacing: number) => {
    const { x, y } = await editor.evaluate(
      ({ hooks }, block) => hooks.blocklyWorkspace!.getBlockById(block)!.getRelativeToSurfaceXY(),
      id,
    );
    // Dots stand half a spacing in: for 24 they are at 12, 36 and 60, and (60 - 12) % 24 is 0.
    return (x - spacing / 2) % spacing === 0 && (y - spacing / 2) % spacing === 0;
  };
  await drag("one", side * 53, 41);
  await expect.poll(() => isAtDot("one", 24)).toBe(true);
  // One step takes back the drag and the last bit of the way.
  await undo();
  await expect.poll(written).toBe(before);

  await change("script-snap", { grid: 48 });
  await drag("two", side * 97, 83);
  await expect.poll(() => isAtDot("two", 48)).toBe(true);
  // Only the second block was dragged off. The first is still at y 60, and (60 - 24) % 48 is 36,
  // so a new spacing alone moves no script.
  expect(await isAtDot("one", 48)).toBe(false);

  await change("script-snap", { enabled: false });
  const [x, y] = await place("one");
  await drag("one", side * 27, 27);
  const spacing = await editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.grid_.spacing_);
  // The stored x grows to the left in Arabic, so a drag by -27 counts as 27 there too.
  expect([spacing, (await place("one")).map((value, i) => Math.round((value - [x, y][i]) * 0.675))]).toEqual([
    40,
    [27, 27],
  ]);
  await change("script-snap", { enabled: true });
  await dispatch({ type: "zorbel-gui/locales/SELECT_LOCALE", locale: "de" });
  await expect.poll(() => editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.grid_.shouldSnap())).toBe(true);
  expect(errors).toEqual([]);
});
