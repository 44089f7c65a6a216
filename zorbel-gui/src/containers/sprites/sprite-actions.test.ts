/*
 * Drives the actions of the sprite pane against a real virtual machine and a test store. Each test
 * loads a small project, performs a drop as the pane would, and then reads the outcome from the
 * sprites' own costumes and blocks. The drops are awaited, because the targets change only after
 * asynchronous work.
 */
import { expect, it, vi } from "vitest";
import { buildProject, drawingId } from "#runtime/testing/build.ts";
import { VirtualMachine } from "#runtime/vm.ts";
import { DragConstants } from "../../lib/drag/drag-constants.ts";
import { setHoveredSprite } from "../../reducers/hovered-target.ts";
import { createTestStore } from "../../testing/store.ts";
import { createSpriteActions } from "./sprite-actions.ts";

const drag = { dragging: true, currentOffset: { x: 0, y: 0 }, img: null, index: 0 };

/**
 * The store is created after the project has loaded, and the actions get the same machine and
 * store that the test reads. Sprites are looked up by name at each call.
 */
async function open(sources: Parameters<typeof buildProject>[0]) {
  const vm = new VirtualMachine();
  await vm.loadProject(JSON.stringify(buildProject(sources)).replaceAll(drawingId, ""));
  const store = createTestStore({ vm });
  const sprite = (name: string) => vm.runtime.getSpriteTargetByName(name)!;
  return { vm, store, sprite, actions: createSpriteActions(vm, store) };
}

it("gives a dragged costume to the sprite under the pointer, and to nobody between the tiles", async () => {
  const { actions, sprite, store } = await open({ Stage: {}, Ant: {}, Bee: {} });
  const counts = () => [sprite("Ant"), sprite("Bee")].map((target) => target.getCostumes().length);
  const drop = { ...drag, dragType: DragConstants.COSTUME, newIndex: 1 };
  const before = counts();
  await actions.handleDrop(drop);
  // With no sprite hovered, handleDrop returns before it shares anything.
  expect(counts()).toEqual(before);
  store.dispatch(setHoveredSprite(sprite("Bee").id));
  await actions.handleDrop(drop);
  // Bee gains exactly one costume and Ant none, so the hovered sprite decides, not the newIndex of
  // the drop.
  expect(counts()).toEqual([before[0], before[1]! + 1]);
});

it("asks before a script out of the backpack brings an extension from elsewhere", async () => {
  const { actions, sprite, vm } = await open({ Stage: {}, Pip: {} });
  const address = "https://lab.example/extension.js";
  const canLoadExtensionFromProject = vi.fn(() => false);
  Object.assign(vm.securityManager, { canLoadExtensionFromProject });
  const block = { id: "a", opcode: "lab_explode", inputs: {}, fields: {}, next: null, parent: null, topLevel: true };
  const script = { blocks: [{ ...block, shadow: false }], extensionURLs: { lab: address } };
  const payload = { name: "code", bodyUrl: `data:application/json,${encodeURIComponent(JSON.stringify(script))}` };

  const pip = sprite("Pip");
  await actions.dropOnTarget({ ...drag, payload, dragType: DragConstants.BACKPACK_CODE }, pip.id);

  // The second argument is left open; what counts is that the question names this address.
  expect(canLoadExtensionFromProject).toHaveBeenCalledWith(address, expect.anything());
  expect(vm.extensionManager.isExtensionLoaded("lab")).toBe(false);
  const [copy] = Object.values(pip.blocks._blocks);
  expect([copy!.opcode, Math.round(copy!.x!), Math.round(copy!.y!)]).toEqual(["lab_explode", 44, 44]);
});

it("shows all scripts that are dropped on the tile of a sprite one after another", async () => {
  const { actions, sprite } = await open({ Ant: { scripts: [[["looks_show"]], [["looks_hide"]]] }, Bee: {} });
  const [ant, bee] = [sprite("Ant"), sprite("Bee")];
  for (const block of Object.values(ant.blocks._blocks)) {
    // Each block here is a whole script. A clone is handed over because placing a script may write
    // into its blocks, which still belong to Ant. Awaiting each drop lets the second one find the
    // first among Bee's scripts.
    await actions.dropBlocks([structuredClone(block)], bee.id, ant.id);
  }
  const places = Object.values(bee.blocks._blocks).map(({ x, y }) => [Math.round(x!), Math.round(y!)]);
  // The second script lies 40 further along both axes, so it does not cover the first.
  expect(places).toEqual([
    [44, 44],
    [84, 84],
  ]);
});
