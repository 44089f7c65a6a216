import type { Mode } from "../store/enums.ts";
import { isTextAsPaths } from "./kinds.ts";
import { setRootSelection } from "./selection.ts";
import { selectableRootItems } from "./walk.ts";

/** A rectangle takes what lies in it and what it touches. */
function touches(item: paper.Item, rectangle: paper.Path): boolean {
  const { bounds } = rectangle;
  if (bounds.contains(item.bounds)) return true;
  if (!bounds.intersects(item.bounds)) return false;
  // Only paths have an outline that can be passed by.
  return !("segments" in item || item.className === "CompoundPath") || item.intersects(rectangle);
}

/** Selects an item if the rectangle takes it, or while paths are reshaped, its points in the rectangle. */
export function selectItemInRect(item: paper.Item, rectangle: paper.Path, mode: Mode, rootItem: paper.Item): void {
  if (mode === "RESHAPE") {
    for (const segment of (item as paper.Path).segments ?? []) {
      if (rectangle.bounds.contains(segment.point)) segment.selected = true;
    }
  } else if (touches(item, rectangle)) setRootSelection(rootItem, true);
}

/** Selects all that a rubber band takes. */
export function selectItemsInRect(rectangle: paper.Path, mode: Mode): void {
  const offer = (item: paper.Item, rootItem: paper.Item): void => {
    if (item.children) for (const child of item.children) offer(child, rootItem);
    else selectItemInRect(item, rectangle, mode, rootItem);
  };
  for (const item of selectableRootItems()) {
    // The outlines of letters are not for reshaping.
    if (mode !== "RESHAPE" || !isTextAsPaths(item)) offer(item, item);
  }
}
