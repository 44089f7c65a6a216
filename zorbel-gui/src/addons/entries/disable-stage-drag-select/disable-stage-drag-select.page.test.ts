/*
 * Drags and double-clicks a sprite on the stage under each condition that blocks or allows it, in
 * both window looks. Two facts are checked after every drag: whether the sprite moved, and which
 * sprite is selected. The second test makes a drop fail and checks that selecting still works
 * afterwards.
 */
import { expect, test } from "vitest";
import { openEditor } from "../../testing/open-editor.ts";

test.each([{ windows: false }, { windows: true }])(
  "sprites stay where they are, unless the project or Shift lets them go, %j",
  async (look) => {
    const { change, editor, errors, page, part } = await openEditor({ "disable-stage-drag-select": {} }, look);
    // The original goes to the middle, where the drags begin. The duplicate is the editing target
    // by then, and is shrunk and moved to a corner, out of the pointer's way.
    await editor.evaluate(async ({ vm }) => {
      const pip = vm.editingTarget!;
      await vm.duplicateSprite(pip.id);
      vm.runtime.getTargetById(pip.id)!.setXY(0, 0);
      vm.editingTarget!.setXY(-200, 140);
      vm.editingTarget!.setSize(10);
    });
    const canvas = part("stage_stage").locator("canvas").first();
    const selected = () => editor.evaluate(({ vm }) => vm.editingTarget!.getName());
    const whereIsPip = () =>
      editor.evaluate(({ vm }) => {
        const { x, y } = vm.runtime.targets.find((target) => target.getName() === "Pip")!;
        return [Math.round(x), Math.round(y)];
      });
    /** Drags the first sprite, and puts it back. Tells whether it moved, and which one is selected. */
    const drag = async () => {
      const { x, y, width, height } = (await canvas.boundingBox())!;
      await page.mouse.move(x + width / 2, y + height / 2);
      await page.mouse.down();
      await page.mouse.move(x + width / 2 + 50, y + height / 2, { steps: 5 });
      await page.mouse.up();
      // The drag is purely horizontal and starts from x = 0, so any other x means that the sprite
      // has moved.
      const hasMoved = (await whereIsPip())[0] !== 0;
      const name = await selected();
      // Selecting the copy again makes the next result telling: "Pip" can then come only from the
      // drag itself. The targets are the stage, the original and the copy, in this order.
      await editor.evaluate(({ vm }) => {
        const [, pip, copy] = vm.runtime.targets;
        pip!.setXY(0, 0);
        vm.setEditingTarget(copy!.id);
      });
      return [hasMoved, name];
    };

    expect(await drag()).toEqual([false, "Pip2"]);
    // A double click would select the sprite too, and has to be held back like the drag.
    await canvas.dblclick();
    expect(await selected()).toBe("Pip2");
    await page.keyboard.down("Shift");
    expect(await drag()).toEqual([true, "Pip"]);
    await page.keyboard.up("Shift");
    await editor.evaluate(({ vm }) => vm.runtime.targets[1]!.setDraggable(true));
    // A draggable sprite moves, but the drop does not select it: the two halves of the addon are
    // separate.
    expect(await drag()).toEqual([true, "Pip2"]);
    await editor.evaluate(({ vm }) => vm.runtime.targets[1]!.setDraggable(false));
    await change("disable-stage-drag-select", { drag_while_stopped: true });
    // The project is not running here, so this setting alone brings back both the move and the
    // selection.
    expect(await drag()).toEqual([true, "Pip"]);
    await change("disable-stage-drag-select", { drag_while_stopped: false });
    expect(await drag()).toEqual([false, "Pip2"]);
    await change("disable-stage-drag-select", { enabled: false });
    expect(await drag()).toEqual([true, "Pip"]);
    expect(errors).toEqual([]);
  },
);

test("sprites can still be selected after a drop that failed", async () => {
  const { editor } = await openEditor({ "disable-stage-drag-select": {} });
  const name = await editor.evaluate(({ vm }) => {
    const { id } = vm.editingTarget!;
    const { getTargetById } = vm.runtime;
    // Makes the drop throw midway, while selecting is switched off.
    vm.runtime.getTargetById = () => {
      throw new Error("on purpose");
    };
    try {
      vm.stopDrag(id);
    } catch {}
    vm.runtime.getTargetById = getTargetById;
    // Would do nothing if the failed drop had left the silenced method in place.
    vm.setEditingTarget(vm.runtime.getTargetForStage()!.id);
    return vm.editingTarget!.isStage;
  });
  expect(name).toBe(true);
});
