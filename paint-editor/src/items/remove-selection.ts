import type { Mode } from "../store/enums.ts";
import { isCompoundPath } from "./kinds.ts";
import { removeItemsAndNotify, selectedLeafItems, selectedRootItems } from "./selection.ts";

/** Takes the selected points out of their paths, and paths that have none left out of the drawing. */
function removeSelectedPoints(): boolean {
  let hasRemoved = false;
  for (const item of selectedLeafItems()) {
    const { segments } = item as paper.Path;
    const selected = segments?.filter((segment) => segment.selected) ?? [];
    if (selected.length === 0) continue;
    hasRemoved = true;
    // One point alone shows nothing.
    if (segments.length - selected.length > 1) {
      for (const segment of selected) segment.remove();
      continue;
    }
    const { parent } = item;
    item.remove();
    if (isCompoundPath(parent) && parent.children.length === 0) parent.remove();
  }
  return hasRemoved;
}

/** Deletes what is selected: points while paths are reshaped, else whole items. Returns whether there was anything. */
export function removeSelection(mode: Mode, onUpdateImage: () => void): boolean {
  if (mode !== "RESHAPE") return removeItemsAndNotify(selectedRootItems(), onUpdateImage);
  const hasRemoved = removeSelectedPoints();
  if (hasRemoved) onUpdateImage();
  return hasRemoved;
}
