import type { AssetEntry } from "../../../lib/editor-hooks/assets.ts";
import { getFolderFromName } from "./names.ts";

/** A row of a list with folders. */
export type Row = ItemRow | FolderRow;

interface ItemRow {
  key: string;
  entry: AssetEntry;
  /** Where the item is. */
  folder: string | null;
  items: null;
}

export interface FolderRow {
  key: string;
  folder: string;
  isOpen: boolean;
  /** Items of this folder that stand one behind the other; those elsewhere in the list have a row of their own. */
  items: AssetEntry[];
}

/** The items of closed folders are not among the rows. */
export function buildDisplayList(entries: readonly AssetEntry[], open: ReadonlySet<string>): Row[] {
  const rows: Row[] = [];
  const counts = new Map<string, number>();
  let run = null as FolderRow | null;
  for (const entry of entries) {
    const folder = getFolderFromName(entry.name);
    if (folder === null) run = null;
    else if (run?.folder === folder) run.items.push(entry);
    else {
      const count = counts.get(folder) ?? 0;
      counts.set(folder, count + 1);
      run = { key: `&__${count}_${folder}`, folder, isOpen: open.has(folder), items: [entry] };
      rows.push(run);
    }
    if (!run || run.isOpen) rows.push({ key: entry.key, entry, folder, items: null });
  }
  return rows;
}
