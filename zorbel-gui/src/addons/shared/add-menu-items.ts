import type { ContextMenuItem } from "#block-kit/menus/context-menu.ts";

/** Marks the first of each group of entries that the developer tools add. */
export type MarkedItem = ContextMenuItem & { _isDevtoolsFirstItem?: boolean };

/** Puts entries into a menu below the editor's own, with a line above the first. The developer tools' stay last. */
export function addMenuItems(items: MarkedItem[], added: readonly ContextMenuItem[]): MarkedItem[] {
  const place = items.findIndex((item) => item._isDevtoolsFirstItem);
  const grouped = added.map((item, i) => ({ ...item, separator: i === 0 }));
  return items.toSpliced(place < 0 ? items.length : place, 0, ...grouped);
}
