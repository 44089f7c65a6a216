/*
 * Runs the add-on in an opened editor and follows which block outlines bear the stripe class
 * through new settings, unplugging, undo, a change of sprite and switching off. The checks poll,
 * since the page may catch up later than the call returns.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

const loop = (id: string, inside = "") =>
  `<block type="control_forever" id="${id}"><statement name="SUBSTACK">${inside}</statement></block>`;
/**
 * With a string as pattern, replace changes the first match alone, so just the outermost block
 * gets a position.
 */
const BLOCKS = loop("outer", loop("middle", loop("inner"))).replace("<block", '<block x="40" y="40"');

test("nested blocks alternate, also after moving, undo and another sprite", async () => {
  const { addBlocks, change, editor, errors, page } = await openEditor({ "zebra-striping": {} });
  await addBlocks(BLOCKS);
  const striped = () =>
    page.evaluate(() => {
      // The child combinator picks outlines that lie directly in a block's group, whose data-id
      // then names the block.
      const paths = document.querySelectorAll(".blocklySvg .blocklyDraggable > .blocklyPath.za-zebra-stripe");
      return [...paths].map((path) => (path.parentElement as HTMLElement).dataset.id);
    });
  await expect.poll(striped).toEqual(["middle"]);
  const filter = () =>
    page.locator('[data-id="middle"] > .blocklyPath').evaluate((path) => getComputedStyle(path).filter);
  expect(await filter()).toBe("brightness(1.2) saturate(0.8)");
  await change("zebra-striping", { shade: "darker", intensity: 50 });
  await expect.poll(filter).toBe("brightness(0.5) saturate(1.5)");

  await editor.evaluate(({ hooks }) => {
    hooks.blocklyWorkspace!.getBlockById("middle")!.unplug(false);
    hooks.blockly!.Events.flush();
  });
  // Unplugged, middle has no holder and turns plain, so inner, still inside it, becomes the
  // striped one.
  await expect.poll(striped).toEqual(["inner"]);
  await editor.evaluate(({ hooks }) => hooks.blocklyWorkspace!.undo(false));
  await expect.poll(striped).toEqual(["middle"]);

  const select = (isStage: boolean) =>
    editor.evaluate(({ vm }, wanted) => {
      vm.setEditingTarget(vm.runtime.targets.find((target) => target.isStage === wanted)!.id);
    }, isStage);
  await select(true);
  // The blocks were added to the sprite, so none are striped while the stage is shown.
  await expect.poll(striped).toEqual([]);
  await select(false);
  await expect.poll(striped).toEqual(["middle"]);

  await change("zebra-striping", { enabled: false });
  await expect.poll(striped).toEqual([]);
  expect(errors).toEqual([]);
});
