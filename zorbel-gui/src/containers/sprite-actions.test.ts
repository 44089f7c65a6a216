/*
 * Drops a one-block script out of the backpack on a sprite of a loaded project while the security
 * manager refuses its extension, and checks that the block still arrives with the extension left
 * unloaded.
 */
import { expect, it, vi } from "vitest";
import { buildProject, drawingId } from "#runtime/testing/build.ts";
import { VirtualMachine } from "#runtime/vm.ts";
import { DragConstants } from "../lib/drag/drag-constants.ts";
import { createTestStore } from "../testing/store.ts";
import { createSpriteActions } from "./sprite-actions.ts";

it("asks before a script out of the backpack brings an extension from elsewhere", async () => {
  const vm = new VirtualMachine();
  await vm.loadProject(JSON.stringify(buildProject({ Stage: {}, Pip: {} })).replaceAll(drawingId, ""));
  const address = "https://lab.example/extension.js";
  const canLoadExtensionFromProject = vi.fn(() => false);
  // The refusal has to be in place before the drop, since the question is asked while the script
  // is being added.
  Object.assign(vm.securityManager, { canLoadExtensionFromProject });
  const block = { id: "a", opcode: "lab_explode", inputs: {}, fields: {}, next: null, parent: null, topLevel: true };
  const script = { blocks: [{ ...block, shadow: false }], extensionURLs: { lab: address } };
  // The script lies in the address itself, so fetching it needs no server. Encoding keeps
  // characters such as # and % in the JSON from being read as address syntax.
  const payload = { name: "code", bodyUrl: `data:application/json,${encodeURIComponent(JSON.stringify(script))}` };

  const pip = vm.runtime.getSpriteTargetByName("Pip")!;
  const actions = createSpriteActions(vm, createTestStore({ vm }));
  const drop = { dragging: true, currentOffset: { x: 0, y: 0 }, img: null, index: 0, payload };
  await actions.dropOnTarget({ ...drop, dragType: DragConstants.BACKPACK_CODE }, pip.id);

  expect(canLoadExtensionFromProject).toHaveBeenCalledWith(address);
  expect(vm.extensionManager.isExtensionLoaded("lab")).toBe(false);
  const [copy] = Object.values(pip.blocks._blocks);
  // The block came without x and y, so this place was given to it by the drop.
  expect([copy!.opcode, Math.round(copy!.x!), Math.round(copy!.y!)]).toEqual(["lab_explode", 44, 44]);
});
