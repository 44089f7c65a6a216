import type { Mode } from "../store/enums.ts";
import { removeItem } from "./remove-item.ts";
import { selectedLeafItems, selectedMovableItems, selectedRootItems, selectedSegments } from "./selection.ts";

/** Takes the selected points out of their paths, and paths that have none left out of the drawing. */
function removeSelectedPoints(): void {
  for (const item of selectedLeafItems()) {
    const segments = (item as paper.Path).segments ?? [];
    const selected = segments.filter((segment) => segment.selected);
    // One point alone shows nothing.
    if (segments.length - selected.length > 1) for (const segment of selected) segment.remove();
    else if (selected.length > 0) removeItem(item);
  }
}

/** Deletes what is selected: while paths are reshaped their points, or without those single items; else whole ones. */
export function removeSelection(mode: Mode, onUpdateImage: () => void): boolean {
  const items = mode === "RESHAPE" ? selectedMovableItems() : selectedRootItems();
  if (items.length === 0) return false;
  if (mode === "RESHAPE" && selectedSegments().length > 0) removeSelectedPoints();
  else for (const item of items) removeItem(item);
  onUpdateImage();
  return true;
}
