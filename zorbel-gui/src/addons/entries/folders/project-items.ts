import type { Target } from "#runtime/model/target.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { AssetKind } from "../../../lib/editor-hooks/assets.ts";
import { movesBetween } from "../../../lib/moves-between.ts";
import { getFolderFromName, setFolderOfName } from "./names.ts";
import { sortItemsByFolder } from "./order.ts";

interface Operations {
  all(): unknown[];
  nameOf(item: unknown): string;
  rename(item: unknown, name: string): void;
  move(from: number, to: number): void;
}

/**
 * The sprites of the project, or the costumes or sounds of one target. All changes are single ones with real positions, as
 * everybody else in a room makes them. A sprite is known by its id, a costume or sound is its own record.
 */
export class ProjectItems {
  readonly #list: Operations;

  constructor(vm: VirtualMachine, kind: AssetKind, owner: Target | null = vm.editingTarget) {
    this.#list = kind === "sprite" ? spritesOf(vm) : assetsOf(vm, kind, owner);
  }

  get all(): unknown[] {
    return this.#list.all();
  }

  moveItemToFolder(item: unknown, folder: string | null): void {
    // Somebody else may have deleted it while the user was asked for a name.
    if (!this.all.includes(item)) return;
    const name = setFolderOfName(this.#list.nameOf(item), folder);
    // Nothing can be without a name.
    this.#list.rename(item, name.trim() === "" ? "2" : name);
  }

  renameFolder(folder: string, newFolder: string | null): void {
    for (const item of this.all) {
      if (getFolderFromName(this.#list.nameOf(item)) === folder) this.moveItemToFolder(item, newFolder);
    }
  }

  /** Brings the items of each folder together. */
  group(): void {
    this.arrange(sortItemsByFolder(this.all, this.#list.nameOf));
  }

  arrange(order: readonly unknown[]): void {
    for (const { from, to } of movesBetween(this.all, order)) this.#list.move(from, to);
  }
}

function spritesOf(vm: VirtualMachine): Operations {
  const { runtime } = vm;
  return {
    all: () => runtime.targets.filter(({ isOriginal, isStage }) => isOriginal && !isStage).map(({ id }) => id),
    nameOf: (id) => runtime.getTargetById(id as string)!.getName(),
    rename: (id, name) => vm.renameSprite(id as string, name),
    // The stage is the first of all targets.
    move: (from, to) => void vm.reorderTarget(from + 1, to + 1),
  };
}

function assetsOf(vm: VirtualMachine, kind: "costume" | "sound", owner: Target | null): Operations {
  const all = (): { name: string }[] => (kind === "costume" ? owner?.getCostumes() : owner?.getSounds()) ?? [];
  const { id = "" } = owner ?? {};
  return {
    all,
    nameOf: (item) => (item as { name: string }).name,
    rename(item, name) {
      const index = all().indexOf(item as { name: string });
      if (kind === "costume") vm.renameCostume(index, name, id);
      else vm.renameSound(index, name, id);
    },
    move: (from, to) => void (kind === "costume" ? vm.reorderCostume(id, from, to) : vm.reorderSound(id, from, to)),
  };
}
