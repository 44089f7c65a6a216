import type { Target } from "#runtime/model/target.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { type AssetEntry, type AssetKind, assetHooks } from "../../../lib/editor-hooks/assets.ts";
import type { Translate } from "../../api.ts";
import { FolderList } from "./folder-list.ts";
import { reorderWithFolders } from "./order.ts";
import { ProjectItems } from "./project-items.ts";

/** What the user does with folders. */
export class Folders {
  /** The lists on show; those last shown stay until others take their place. */
  readonly lists: Partial<Record<AssetKind, FolderList>> = {};
  readonly #byList = new WeakMap<object, FolderList>();

  constructor(
    private readonly vm: VirtualMachine,
    private readonly msg: Translate,
  ) {}

  tiles(entries: AssetEntry[], kind: AssetKind, shownBy: object): AssetEntry[] {
    const list = this.#byList.get(shownBy) ?? new FolderList();
    this.#byList.set(shownBy, list);
    this.lists[kind] = list;
    list.owner = this.vm.editingTarget;
    return list.show(entries, this.msg);
  }

  toggle(kind: AssetKind, folder: string): void {
    this.lists[kind]?.toggle(folder);
    assetHooks.listItems.changed();
  }

  /** Without a new name its items are in no folder. */
  renameFolder(kind: AssetKind, folder: string, newFolder: string | null): void {
    this.lists[kind]?.renamed(folder, newFolder);
    const items = new ProjectItems(this.vm, kind);
    this.vm.asOneUpdate(() => {
      items.renameFolder(folder, newFolder);
      items.group();
    });
  }

  moveItemToFolder(kind: AssetKind, item: unknown, folder: string | null): void {
    const items = new ProjectItems(this.vm, kind);
    this.vm.asOneUpdate(() => {
      items.moveItemToFolder(item, folder);
      items.group();
    });
  }

  /** A row was dropped in its own list. False when there are no folders that would make a difference. */
  drop(kind: AssetKind, from: string | undefined, to: string | undefined): boolean {
    const list = this.lists[kind];
    if (!list?.rows.some((row) => row.items)) return false;
    const items = new ProjectItems(this.vm, kind);
    const result = reorderWithFolders(items.all, list.rows, list.placeOf(from), list.placeOf(to));
    this.vm.asOneUpdate(() => {
      if (result) items.arrange(result.order);
      if (result?.changed) items.moveItemToFolder(result.changed.item, result.changed.folder);
    });
    return true;
  }

  /** Where something goes that the user adds now: to the selected item, while its folder is open. */
  folderForNew(kind: AssetKind, owner: Target | null = null): string | null {
    const list = this.lists[kind];
    return list && (kind === "sprite" || list.owner === owner) ? list.currentFolder : null;
  }

  /** Something was added to the project or to one of its targets. */
  group(kind: AssetKind, owner: Target | null = null): void {
    this.vm.asOneUpdate(() => new ProjectItems(this.vm, kind, owner).group());
  }
}
