import { action, slice } from "#widgets/slice.ts";
import { refuse } from "../log.ts";
import { isNumeric } from "./numbers.ts";

/** `bitmapMode` says that the items lie in a bitmap costume; it is left out when the selection is cleared. */
export const changeSelectedItems = action(
  "zorbel-paint/select/CHANGE_SELECTED_ITEMS",
  (selectedItems: paper.Item[], bitmapMode?: boolean): { selectedItems: paper.Item[]; bitmapMode?: boolean } => ({
    selectedItems,
    bitmapMode,
  }),
);
export const redrawSelectionBox = action("zorbel-paint/select/REDRAW_SELECTION_BOX");

export const selectedItemsReducer = slice<paper.Item[]>([])
  // A new list makes everything draw anew that shows the selection's bounds.
  .on(redrawSelectionBox, (state) => (state.length > 0 ? [...state] : state))
  .on(changeSelectedItems, (state, { selectedItems, bitmapMode }) => {
    if (!Array.isArray(selectedItems)) {
      return refuse(state, "No selected items or wrong format provided: ", selectedItems);
    }
    if (selectedItems.length > 1 && bitmapMode) {
      return refuse(state, "Multiselect should not be possible in bitmap mode: ", selectedItems);
    }
    return selectedItems.length === 0 && state.length === 0 ? state : selectedItems;
  });

/** The id of a drawing item, or null. */
const keepItemId =
  <Field extends string>(field: Field, name: string) =>
  (state: number | null, sent: { [Key in Field]: number | null }): number | null => {
    const id = sent[field];
    if (id === undefined) return refuse(state, `${name} should not be set to undefined. Use null.`);
    return isNumeric(id) ? id : refuse(state, `${name} should be an item ID number. Got: ${id}`);
  };

/** The item whose highlight is shown. */
export const changeHoveredItem = action("zorbel-paint/hover/CHANGE_HOVERED", (hoveredItemId: number | null) => ({
  hoveredItemId,
}));
export const hoveredItemIdReducer = slice<number | null>(null).on(
  changeHoveredItem,
  keepItemId("hoveredItemId", "Hovered item"),
);

/** Without an id the editing of text ends. */
export const changeTextEditTarget = action(
  "zorbel-paint/text-tool/CHANGE_TEXT_EDIT_TARGET",
  (id?: number | null): { textEditTargetId: number | null } => ({ textEditTargetId: id || null }),
);
export const textEditTargetReducer = slice<number | null>(null).on(
  changeTextEditTarget,
  keepItemId("textEditTargetId", "Text edit target"),
);
