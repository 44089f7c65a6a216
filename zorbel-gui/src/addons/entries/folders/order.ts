import { getFolderFromName } from "./names.ts";
import type { Row } from "./rows.ts";

/** The items of each folder stand together where its first one was. All else keeps its order. */
export function sortItemsByFolder<Item>(items: readonly Item[], nameOf: (item: Item) => string): Item[] {
  const groups: Item[][] = [];
  const ofFolder = new Map<string, Item[]>();
  for (const item of items) {
    const folder = getFolderFromName(nameOf(item));
    const group = ofFolder.get(folder ?? "") ?? [];
    if (group.length === 0) groups.push(group);
    if (folder !== null) ofFolder.set(folder, group);
    group.push(item);
  }
  return groups.flat();
}

export interface Rearrangement {
  order: unknown[];
  /** The item that comes into another folder, or into none. */
  changed?: { item: unknown; folder: string | null };
}

const itemsOf = (row: Row): unknown[] => (row.items ?? [row.entry]).map(({ dragPayload }) => dragPayload);

/**
 * What dropping one row onto another makes of the real order; null for nothing. An item comes into the folder in which it is
 * dropped, and at the very top or bottom of the list it leaves its folder. Folders stay out of each other.
 */
export function reorderWithFolders(
  all: readonly unknown[],
  rows: readonly Row[],
  from: number,
  to: number,
): Rearrangement | null {
  const [moved, target] = [rows[from], rows[to]];
  if (!moved || !target || from === to) return null;
  const items = itemsOf(moved).filter((item) => all.includes(item));
  const anchors = itemsOf(target).filter((item) => all.includes(item));
  if (items.length === 0 || anchors.length === 0) return null;
  if (!target.items && items.includes(anchors[0])) return null;

  const rest = all.filter((item) => !items.includes(item));
  const isDown = to > from;
  const entersOpenFolder = target.items !== null && isDown && target.isOpen;
  let folder: string | null = null;
  let place: number;
  if (to === 0) place = 0;
  else if (to === rows.length - 1) place = rest.length;
  else {
    if (!target.items || entersOpenFolder) folder = target.folder;
    const isBehind = isDown && !entersOpenFolder;
    const anchor = isBehind ? anchors.at(-1) : anchors[0];
    place = (rest.includes(anchor) ? rest : all).indexOf(anchor) + Number(isBehind);
  }
  if (moved.items && folder !== null) return null;
  const order = rest.toSpliced(place, 0, ...items);
  return moved.items || moved.folder === folder ? { order } : { order, changed: { item: items[0], folder } };
}
