/*
 * Supplies the things that a random user can do to a project, each as a function of the virtual
 * machine and a `Chance`. A move picks its target and its values with `Chance` and then calls the
 * methods of the machine, so the same random numbers on the same project lead to the same choices.
 * What a move returns may be a promise. Lower and upper limits on sprites, costumes and sounds
 * keep a long run supplied with material without letting it swell.
 */
import { encodeWav } from "#runtime/audio/index.ts";
import { BROADCAST, LIST } from "#runtime/model/variable.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { originalsOf, spritesOf } from "../assets/items.ts";
import { scriptMoves } from "./random-edits.ts";

/** Decides what the random user does. Gives the same each time for the same seed. */
export class Chance {
  /**
   * `random` must stay below 1, as `Math.random` does; 1 itself would make `below` return `count`.
   */
  constructor(readonly random: () => number) {}

  /** A whole number from 0 up to, but without, `count`. */
  below(count: number): number {
    // For example 0.99 with a count of 3 gives 2.97 and so 2. A count of 0 gives 0.
    return Math.floor(this.random() * count);
  }

  pick<Item>(items: readonly Item[]): Item {
    // An empty list gives undefined in spite of the type, so moves that may meet one have to
    // check.
    return items[this.below(items.length)]!;
  }
}

/** One thing that a user can do to the project. It may find nothing to do. */
export type Move = (vm: VirtualMachine, chance: Chance) => unknown;

/** Few names, so that they clash. */
const names = ["Pip", "Bo", "Cat", "cat", "one", "two", "2"];

/**
 * Both sides are 1 to 50, so a drawing is never without size.
 */
const newDrawing = (chance: Chance): string =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${1 + chance.below(50)}" height="${1 + chance.below(50)}"/>`;

/**
 * Eight samples at 8000 a second last one millisecond, with values from 0 to 0.99.
 */
const newTone = (chance: Chance): Uint8Array =>
  encodeWav(8000, [Float32Array.from({ length: 8 }, () => chance.below(100) / 100)]);

/**
 * File name and record are returned apart because `addCostume` takes both, while `addSprite` uses
 * the record.
 */
function newCostume({ storage }: VirtualMachine, chance: Chance) {
  const asset = storage!.createAsset(storage!.AssetType.ImageVector, "svg", newDrawing(chance), null, true);
  return { file: `${asset.assetId}.svg`, record: { name: chance.pick(names), asset, dataFormat: "svg" } };
}

const spriteMoves: Record<string, Move> = {
  addSprite(vm, chance) {
    const { record } = newCostume(vm, chance);
    const { assetId } = record.asset;
    const costume = { ...record, assetId, md5ext: `${assetId}.svg`, rotationCenterX: 0, rotationCenterY: 0 };
    return vm.addSprite({ name: chance.pick(names), isStage: false, costumes: [costume], sounds: [], blocks: {} });
  },
  // Does nothing without sprites or from 12 on, as copies would otherwise add up.
  duplicateSprite: (vm, chance) => {
    const all = spritesOf(vm);
    return all.length > 0 && all.length < 12 && vm.duplicateSprite(chance.pick(all).id);
  },
  // Needs three sprites, so that two are left for the other moves.
  deleteSprite: (vm, chance) => spritesOf(vm).length > 2 && vm.deleteSprite(chance.pick(spritesOf(vm)).id),
  renameSprite: (vm, chance) =>
    spritesOf(vm).length > 0 && vm.renameSprite(chance.pick(spritesOf(vm)).id, chance.pick(names)),
  // Counts from 1, because the stage comes first among the targets: three sprites have the places
  // 1 to 3.
  reorderSprite: (vm, chance) =>
    vm.reorderTarget(1 + chance.below(spritesOf(vm).length), 1 + chance.below(spritesOf(vm).length)),
  selectSprite: (vm, chance) => vm.setEditingTarget(chance.pick(originalsOf(vm)).id),
  spriteInfo(vm, chance) {
    // Lies between -150 and 149. The whole list below is built before one entry is picked, so a
    // call uses up the same amount of random numbers whichever it takes.
    const value = chance.below(300) - 150;
    vm.postSpriteInfo(
      chance.pick([
        { x: value },
        { y: value },
        { x: value, y: value },
        { direction: value },
        { size: 50 + chance.below(100) },
        { visible: chance.below(2) === 0 },
        { rotationStyle: chance.pick(["all around", "left-right", "don't rotate"] as const) },
      ]),
    );
  },
};

const costumeMoves: Record<string, Move> = {
  addCostume(vm, chance) {
    const { file, record } = newCostume(vm, chance);
    return vm.addCostume(file, record, chance.pick(originalsOf(vm)).id);
  },
  deleteCostume(vm, chance) {
    const target = chance.pick(originalsOf(vm));
    vm.deleteCostume(chance.below(target.getCostumes().length), target.id);
  },
  renameCostume(vm, chance) {
    const target = chance.pick(originalsOf(vm));
    vm.renameCostume(chance.below(target.getCostumes().length), chance.pick(names), target.id);
  },
  reorderCostume(vm, chance) {
    const target = chance.pick(originalsOf(vm));
    const { length } = target.getCostumes();
    vm.reorderCostume(target.id, chance.below(length), chance.below(length));
  },
  duplicateCostume(vm, chance) {
    const target = chance.pick(originalsOf(vm));
    const { length } = target.getCostumes();
    return length < 12 && vm.duplicateCostume(chance.below(length), target.id);
  },
  selectCostume(vm, chance) {
    vm.editingTarget?.setCostume(chance.below(vm.editingTarget.getCostumes().length));
  },
  draw(vm, chance) {
    const target = chance.pick(originalsOf(vm));
    const index = chance.below(target.getCostumes().length);
    vm.updateSvg(index, newDrawing(chance), chance.below(20), chance.below(20), target.id);
  },
  drawBitmap(vm, chance) {
    const target = chance.pick(originalsOf(vm));
    const index = chance.below(target.getCostumes().length);
    // Two pixels of four bytes each make the 8, all filled with the same value.
    const picture = { width: 2, height: 1, data: new Uint8ClampedArray(8).fill(chance.below(256)) };
    return vm.updateBitmap(index, picture, chance.below(20), chance.below(20), 2, target.id);
  },
  shareCostume: (vm, chance) => vm.shareCostumeToTarget(0, chance.pick(originalsOf(vm)).id),
};

const soundMoves: Record<string, Move> = {
  addSound(vm, chance) {
    const storage = vm.storage!;
    const asset = storage.createAsset(storage.AssetType.Sound, "wav", newTone(chance), null, true);
    const { assetId } = asset;
    const record = { name: chance.pick(names), asset, assetId, md5ext: `${assetId}.wav`, dataFormat: "wav" };
    // Rate and sample count must agree with what `newTone` encodes.
    return vm.addSound(
      { ...record, md5: record.md5ext, format: "", rate: 8000, sampleCount: 8 },
      chance.pick(originalsOf(vm)).id,
    );
  },
  deleteSound: (vm, chance) => onSound(vm, chance, (id, index) => vm.deleteSound(index, id)),
  renameSound: (vm, chance) => onSound(vm, chance, (id, index) => vm.renameSound(index, chance.pick(names), id)),
  duplicateSound: (vm, chance) => onSound(vm, chance, (id, index, count) => count < 12 && vm.duplicateSound(index, id)),
  reorderSound: (vm, chance) =>
    onSound(vm, chance, (id, index, count) => vm.reorderSound(id, index, chance.below(count))),
  // Index 0 needs a sound to be there; with none, or with no target being edited, nothing is
  // shared.
  shareSound: (vm, chance) =>
    vm.editingTarget?.getSounds().length && vm.shareSoundToTarget(0, chance.pick(originalsOf(vm)).id),
};

/**
 * Picks among the targets that have sounds and hands `act` an index that exists. When there are
 * none, `target` is undefined and `act` is not called.
 */
function onSound(
  vm: VirtualMachine,
  chance: Chance,
  act: (targetId: string, index: number, count: number) => unknown,
): unknown {
  const target = chance.pick(originalsOf(vm).filter((each) => each.getSounds().length > 0));
  const count = target?.getSounds().length ?? 0;
  return target && act(target.id, chance.below(count), count);
}

const stageMoves: Record<string, Move> = {
  async deleteAndRestore(vm, chance) {
    if (spritesOf(vm).length < 3) return;
    const restore = vm.deleteSprite(chance.pick(spritesOf(vm)).id);
    // Waits up to 299 ms, so that other edits can come between the deletion and its undoing.
    await new Promise((resolve) => setTimeout(resolve, chance.below(300)));
    await restore();
  },
  moveForward(vm, chance) {
    chance.pick(originalsOf(vm)).goToFront();
  },
  shareScript(vm, chance) {
    const source = chance.pick(originalsOf(vm));
    const { blocks } = source;
    const script = chance.pick(blocks.getScripts());
    // Source and receiver may be the same target, so the limit of 100 blocks stops scripts from
    // being copied on and on.
    if (!script || Object.keys(blocks._blocks).length > 100) return;
    const copies = blocks.collectBlocks(script).map((id) => blocks.getBlock(id)!);
    return vm.shareBlocksToTarget(vm.exportStandaloneBlocks(copies), chance.pick(originalsOf(vm)).id, source.id);
  },
  extension({ extensionManager: manager, runtime }, chance) {
    const id = chance.pick(["pen", "music", "translate"]);
    // Taken before anything is loaded or removed; only the last branch uses it, where the list is
    // still unchanged.
    const count = runtime._blockInfo.length;
    if (!manager.isExtensionLoaded(id)) manager.loadExtensionIdSync(id);
    else if (chance.below(2)) manager.removeExtension(id);
    else manager.reorderExtension(chance.below(count), chance.below(count));
  },
  stageSize: (vm, chance) => vm.setStageSize(400 + chance.below(100), 300),
  framerate: (vm, chance) => vm.setFramerate(chance.pick([30, 60])),
  showMonitor(vm, chance) {
    const { runtime } = vm;
    const target = chance.pick(spritesOf(vm));
    // Derived from the sprite's id, so that each sprite has a monitor of its own, which later
    // calls show, move or, one time in three, hide.
    const id = `${target.id}_direction`;
    runtime.monitors.setVisible("motion_direction", {}, id, target, chance.below(3) > 0);
    runtime.requestUpdateMonitor({ id, x: chance.below(100), y: chance.below(100) });
    runtime.emitProjectChanged();
  },
  font({ runtime: { fontManager } }, chance) {
    // Adds in two of three cases, so that there is mostly a font to delete.
    if (chance.below(3) > 0) fontManager.addSystemFont(chance.pick(names), "serif");
    else fontManager.deleteFont(0);
  },
};

const valueMoves: Record<string, Move> = {
  writeValue(vm, chance) {
    const target = chance.pick(originalsOf(vm));
    // Broadcasts hold no value to write and are left out. A target may have nothing else, hence
    // the check that follows.
    const variable = chance.pick(Object.values(target.variables).filter(({ type }) => type !== BROADCAST));
    if (!variable) return;
    const value = variable.type === LIST ? chance.pick([[], ["Ada"], [1, 2, 3]]) : chance.below(100);
    // The stage is addressed with null instead of its id.
    vm.setVariableValue(target.isStage ? null : target.id, variable.id, value);
  },
};

/**
 * Names must differ between the groups: on a clash the later group would replace the move of the
 * earlier one.
 */
export const moves: Record<string, Move> = {
  ...scriptMoves,
  ...valueMoves,
  ...spriteMoves,
  ...costumeMoves,
  ...soundMoves,
  ...stageMoves,
};
