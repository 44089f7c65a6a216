import { clearRaster } from "../canvas/layers.ts";
import paper from "../paper.ts";
import { getItemsCompoundPath, isCompoundPath, isGroup, isLayer, rootItemOf } from "./kinds.ts";
import { trimmedRasterItem } from "./raster-item.ts";
import { compareByZOrder, selectableRootItems } from "./walk.ts";

/** Selects or deselects an item with all that it holds. `fully` selects all its points as well. */
export function setSelectedDeep(item: paper.Item, selected: boolean, fully = false): void {
  item.fullySelected = fully;
  item.selected = selected;
  if (isGroup(item) || isCompoundPath(item)) {
    for (const child of item.children) setSelectedDeep(child, selected, fully);
  }
}

/** The same for the outermost group around the item, or the compound path that it belongs to. */
export function setRootSelection(item: paper.Item, selected: boolean, fully = false): void {
  const { parent } = item;
  if (isGroup(parent)) setRootSelection(parent, selected, fully);
  else if (getItemsCompoundPath(item)) setRootSelection(parent, selected, fully);
  else if (!item.data?.noSelect) setSelectedDeep(item, selected, fully);
}

/** Returns whether there was anything to select. */
export function selectEveryItem(): boolean {
  const items = selectableRootItems();
  for (const item of items) setRootSelection(item, true);
  return items.length > 0;
}

export function setSegmentsSelected(item: paper.Item, selected: boolean): void {
  for (const child of item.children ?? []) setSegmentsSelected(child, selected);
  for (const segment of (item as paper.Path).segments ?? []) segment.selected = selected;
}

/** Returns whether there was anything to select. */
export function selectEverySegment(): boolean {
  const items = selectableRootItems();
  for (const item of items) setSegmentsSelected(item, true);
  return items.length > 0;
}

/** `clear` tells the store. */
export function deselectEverything(clear: () => void): void {
  paper.project.deselectAll();
  clear();
}

/** What the user sees as selected, from the bottom: groups and compound paths as a whole, also when only a part of them is. */
export function selectedRootItems(): paper.Item[] {
  const roots = new Set(paper.project.selectedItems.map(rootItemOf));
  return selectableRootItems().filter((item) => roots.has(item));
}

/** The selected items that have a style of their own, from the bottom. */
export const selectedLeafItems = (): paper.Item[] =>
  paper.project.selectedItems
    .filter((item) => !isLayer(item) && !isGroup(item) && item.data && !item.data.isSelectionBound)
    .sort(compareByZOrder);

/** The same without the parts of a compound path that is selected as a whole: what moves by itself. */
export function selectedMovableItems(): paper.Item[] {
  const items = selectedLeafItems();
  const all = new Set(items);
  return items.filter(({ parent }) => !all.has(parent));
}

export const selectedSegments = (): paper.Segment[] =>
  selectedLeafItems().flatMap((item) => ((item as paper.Path).segments ?? []).filter((segment) => segment.selected));

/** Lifts the bitmap costume into one selected image. */
export function selectWholeBitmap(clear: () => void): void {
  deselectEverything(clear);
  const image = trimmedRasterItem(true);
  if (image) image.selected = true;
  clearRaster();
}
