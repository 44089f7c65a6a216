import paper from "../paper.ts";
import { isGroup, isTextAsPaths } from "./kinds.ts";
import { deselectEverything, selectedRootItems, setSelectedDeep } from "./selection.ts";

type Callback = () => void;

/** Puts the selected items into one group. False when nothing is selected. */
export function groupSelection(clear: Callback, setSelected: Callback, onUpdateImage: Callback) {
  const items = selectedRootItems();
  if (items.length === 0) return false;
  const above = items.at(-1)!;
  const group = new paper.Group({ insert: false });
  group.insertAbove(above);
  group.addChildren(items);
  deselectEverything(clear);
  setSelectedDeep(group, true);
  setSelected();
  onUpdateImage();
  return group;
}

/**
 * Puts the children of each group in its place and selects them. A group that clips, or that is drawn as a whole with an
 * opacity or a blend mode of its own, loses that. Old texts keep their letters together.
 */
export function dissolveGroups(items: paper.Item[], setSelected?: Callback, onUpdateImage?: Callback): void {
  for (const item of items) {
    if (!isGroup(item) || !item.parent || isTextAsPaths(item)) continue;
    if (item.clipped) item.children.find((child) => child.clipMask)!.remove();
    const { opacity } = item;
    for (const child of item.ungroup() ?? []) {
      child.opacity *= opacity;
      if (setSelected) setSelectedDeep(child, true);
    }
  }
  setSelected?.();
  onUpdateImage?.();
}

export function ungroupSelection(clear: Callback, setSelected: Callback, onUpdateImage: Callback): void {
  const items = selectedRootItems();
  deselectEverything(clear);
  dissolveGroups(items, setSelected, onUpdateImage);
}

export const shouldShowGroup = (): boolean => selectedRootItems().length > 1;
export const shouldShowUngroup = (): boolean =>
  selectedRootItems().some((item) => isGroup(item) && item.children.length > 0 && !isTextAsPaths(item));
