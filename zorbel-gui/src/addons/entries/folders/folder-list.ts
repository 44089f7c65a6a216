import type { Target } from "#runtime/model/target.ts";
import { classNames } from "#widgets/class-names.ts";
import type { PictureAsset } from "../../../lib/costume-url.ts";
import type { AssetEntry } from "../../../lib/editor-hooks/assets.ts";
import type { Translate } from "../../api.ts";
import { folderColorClass } from "./color.ts";
import { getFolderFromName, getNameWithoutFolder } from "./names.ts";
import { folderPicture } from "./picture.ts";
import { buildDisplayList, type FolderRow, type Row } from "./rows.ts";

/** What a folder's tile carries when it is dragged. */
export interface FolderPayload {
  za_folder_items: readonly AssetEntry[];
}

/** Below zero, where no costume or sound is. A text would let things be dropped on the tile. */
const idOf = (row: Row): string | number => (row.items ? -1 - row.items[0]!.realIndex! : row.entry.id);

/** A list for as long as it is on the screen: which of its folders are open, and its rows. */
export class FolderList {
  rows: readonly Row[] = [];
  /** Where the selected item is, while that folder is open. */
  currentFolder: string | null = null;
  /** Whose costumes or sounds are shown. */
  owner: Target | null = null;
  readonly #open = new Set<string>();
  #selected: string | undefined;
  /** By the keys of folders' rows. Tiles that get the same objects need not be drawn again. */
  #kept = new Map<string, { picture: PictureAsset; payload: FolderPayload }>();

  /** The tiles for what is in the list. The folder of a newly selected item opens by itself. */
  show(entries: readonly AssetEntry[], msg: Translate): AssetEntry[] {
    const selected = entries.find((entry) => entry.selected);
    const folder = selected ? getFolderFromName(selected.name) : null;
    if (folder !== null && selected!.key !== this.#selected) this.#open.add(folder);
    this.#selected = selected?.key;
    this.currentFolder = folder !== null && this.#open.has(folder) ? folder : null;
    this.rows = buildDisplayList(entries, this.#open);
    const kept = this.#kept;
    this.#kept = new Map();
    return this.rows.map((row) => {
      if (row.items) return this.#folderTile(row, msg, kept.get(row.key));
      const { entry } = row;
      if (row.folder === null) return entry;
      return { ...entry, name: getNameWithoutFolder(entry.name), className: folderColorClass(row.folder) };
    });
  }

  #folderTile(row: FolderRow, msg: Translate, last?: { picture: PictureAsset; payload: FolderPayload }): AssetEntry {
    const { folder, isOpen, items, key } = row;
    const payload: FolderPayload = last?.payload ?? { za_folder_items: items };
    payload.za_folder_items = items;
    const picture = folderPicture(items, isOpen, last?.picture);
    this.#kept.set(key, { picture, payload });
    // Sounds have no pictures of their own.
    const hasIcons = isOpen || items[0]!.url !== undefined;
    return {
      key,
      id: idOf(row),
      realIndex: null,
      name: folder,
      details: msg(isOpen ? "open-folder" : "closed-folder"),
      asset: picture,
      dragPayload: payload,
      selected: false,
      className: classNames("za-folders-folder", hasIcons && "za-folders-icons", folderColorClass(folder)),
      ownMenu: false,
    };
  }

  /** The row of a tile, by its id. */
  rowOf(id: string | number): Row | undefined {
    return this.rows.find((row) => idOf(row) === id);
  }

  placeOf(key: string | undefined): number {
    return this.rows.findIndex((row) => row.key === key);
  }

  toggle(folder: string): void {
    if (!this.#open.delete(folder)) this.#open.add(folder);
  }

  /** The new name of a folder is as open as the old one was. */
  renamed(folder: string, newFolder: string | null): void {
    if (this.#open.delete(folder) && newFolder) this.#open.add(newFolder);
  }
}
