/*
 * Runs a script that waits in a loop and checks that only the waiting block glows, in the colour
 * from the settings, and that the glow goes when the add-on is disabled or the project is stopped.
 * The colour is read from the flood of the SVG filter to which the block's path refers.
 */
import { expect, test } from "vitest";
import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import { openEditor } from "../../testing/open-editor.ts";

/**
 * The wait of 100 seconds keeps the thread at one block while the settings change.
 */
const SCRIPT = `<block type="event_whenflagclicked"><next><block type="control_forever">
  <statement name="SUBSTACK"><block type="control_wait">
    <value name="DURATION"><shadow type="math_positive_number"><field name="NUM">100</field></shadow></value>
  </block></statement>
</block></next></block>`;

test("the block that runs glows in the chosen colour", async () => {
  const { addBlocks, change, editor, errors } = await openEditor({ "editor-stepping": {} });
  /** Each with the colour that its filter floods it with. */
  const glowing = () =>
    editor.evaluate(({ hooks }) =>
      (hooks.blocklyWorkspace!.getAllBlocks(false) as BlockSvg[]).flatMap(({ svgPath_, type }) => {
        const [, filter] = /"(#.+)"/.exec(svgPath_.style.filter) ?? [];
        return filter ? [[type, document.querySelector(`${filter} feFlood`)!.getAttribute("flood-color")]] : [];
      }),
    );
  await addBlocks(SCRIPT);
  await editor.evaluate(({ vm }) => {
    // The add-on passes over compiled threads, so the script has to be interpreted to glow at all.
    vm.setCompilerOptions({ enabled: false });
    vm.greenFlag();
  });
  await expect.poll(glowing).toEqual([["control_wait", "#0000ff"]]);

  await change("editor-stepping", { enabled: false });
  expect(await glowing()).toEqual([]);
  await change("editor-stepping", { enabled: true, "highlight-color": "#00ff00" });
  await expect.poll(glowing).toEqual([["control_wait", "#00ff00"]]);
  await editor.evaluate(({ vm }) => vm.stopAll());
  await expect.poll(glowing).toEqual([]);
  expect(errors).toEqual([]);
});
