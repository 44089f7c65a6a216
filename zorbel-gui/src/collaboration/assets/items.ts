/*
 * Gives costumes and sounds one common form, so that edits can read, replace, rename and write
 * either list through `lists` without asking which it is. `entryOf` and `spriteEntry` wrap the
 * live objects for the shared lists, along with what tells whether two are the same. Targets are
 * looked up among the originals, so clones are never found. Nothing is remembered between calls.
 */
import type { Costume, Sound } from "#runtime/model/records.ts";
import type { Target } from "#runtime/model/target.ts";
import type { StoredCostume, StoredSound } from "#runtime/serialise/stored.ts";
import { writeCostume, writeSound } from "#runtime/serialise/targets.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { TargetName } from "../messages.ts";
import type { Entry } from "./shared-list.ts";

export type Item = Costume | Sound;
export type ItemKind = "costume" | "sound";

/** The two lists that each target has. */
export const lists: Record<
  ItemKind,
  {
    of(target: Target): Item[];
    replace(target: Target, items: Item[]): void;
    /** Menus in blocks follow. */
    rename(vm: VirtualMachine, index: number, name: string, targetId: string): void;
    /** As the project file holds it. */
    write(item: Item): StoredCostume | StoredSound;
  }
> = {
  costume: {
    of: (target) => target.getCostumes(),
    replace(target, items) {
      const costumes = items as Costume[];
      // Found before the list changes, since `currentCostume` is a place in the old one.
      const left = target.sprite.clones.filter((clone) => !items.includes(clone.getCurrentCostume()!));
      // Who loses his costume gets the one in front: place 2 becomes 1, and 0 stays 0. The
      // `Math.min` below keeps this within a shorter list. An empty one would give -1, but
      // `editItems` returns before that.
      const places = left.map(({ currentCostume }) => Math.max(0, currentCostume - 1));
      target.sprite.costumes = costumes;
      for (const [i, clone] of left.entries()) clone.setCostume(Math.min(places[i]!, costumes.length - 1));
    },
    rename: (vm, index, name, targetId) => vm.renameCostume(index, name, targetId),
    write: (item) => writeCostume(item as Costume),
  },
  sound: {
    of: (target) => target.getSounds(),
    replace(target, items) {
      // Goes over a copy, because `deleteSound` shortens the list. For the same reason the place
      // is looked up afresh each time.
      for (const sound of [...target.getSounds()]) {
        // Also ends its playing.
        if (!items.includes(sound)) target.deleteSound(target.getSounds().indexOf(sound));
      }
      target.sprite.sounds = items as Sound[];
    },
    rename: (vm, index, name, targetId) => vm.renameSound(index, name, targetId),
    write: (item) => writeSound(item as Sound),
  },
};

export const originalsOf = ({ runtime }: VirtualMachine): Target[] =>
  runtime.targets.filter(({ isOriginal }) => isOriginal);

export const spritesOf = (vm: VirtualMachine): Target[] => originalsOf(vm).filter(({ isStage }) => !isStage);

export const targetIds = (vm: VirtualMachine): string[] => originalsOf(vm).map(({ id }) => id);

export const targetById = (vm: VirtualMachine, wanted: unknown): Target | undefined =>
  originalsOf(vm).find(({ id }) => id === wanted);

/** The target that an edit means. Its name counts only where there is no id: another one may bear it by now. */
export function findTarget(vm: VirtualMachine, { targetId, targetName, isStage }: TargetName): Target | undefined {
  // An id that nobody has gives `undefined`, even if the name would fit.
  if (targetId) return targetById(vm, targetId);
  return originalsOf(vm).find((target) => {
    // Scripts of the page may leave out what it is.
    const fits = isStage === undefined || isStage === target.isStage;
    return fits && (isStage || target.getName() === targetName);
  });
}

type Place = Pick<Costume, "rotationCenterX" | "rotationCenterY" | "bitmapResolution">;

/**
 * A costume gives "5,5,1", for instance. Sounds have none of the three and all give ",,", so for
 * them `isSameFile` depends on the file alone.
 */
const writePlace = ({ rotationCenterX, rotationCenterY, bitmapResolution }: Partial<Costume>): string =>
  [rotationCenterX, rotationCenterY, bitmapResolution].join();

/**
 * Defaults fill in what is missing at the end: "5,5" gives a `bitmapResolution` of 2.
 */
export function readPlace(look: string): Place {
  const [rotationCenterX = 0, rotationCenterY = 0, bitmapResolution = 2] = look.split(",").map(Number);
  return { rotationCenterX, rotationCenterY, bitmapResolution };
}

export const entryOf = (thing: Item): Entry<Item> => ({
  thing,
  name: thing.name,
  md5: thing.md5ext,
  look: writePlace(thing),
});

type File = Pick<Entry<Item>, "md5" | "look">;

/** Whether two show the same: equal pictures have the same file, wherever they are. */
export const isSameFile = (one: File, other: File): boolean => one.md5 === other.md5 && one.look === other.look;

/**
 * The id takes the place of the file, so two sprites that look alike still count as different.
 */
export const spriteEntry = (thing: Target): Entry<Target> => ({ thing, name: thing.getName(), md5: thing.id });
