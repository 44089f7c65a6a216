import { action, slice } from "#widgets/slice.ts";
import { refuse } from "../log.ts";

/** An item as the vector library exports it to a structured value. */
export type ItemRecord = unknown[];

export interface ClipboardState {
  items: ItemRecord[];
  /** By how many steps the next paste is moved away from where the items were copied. */
  pasteOffset: number;
}
const initialState: ClipboardState = { items: [], pasteOffset: 0 };

export const setClipboard = action("zorbel-paint/clipboard/SET", (clipboardItems: ItemRecord[]) => ({
  clipboardItems,
}));
export const incrementPasteOffset = action("zorbel-paint/clipboard/INCREMENT_PASTE_OFFSET");
export const clearPasteOffset = action("zorbel-paint/clipboard/CLEAR_PASTE_OFFSET");

export const clipboardReducer = slice(initialState)
  .on(setClipboard, (state, { clipboardItems }) =>
    Array.isArray(clipboardItems) && clipboardItems.length > 0
      ? { items: clipboardItems, pasteOffset: 1 }
      : refuse(state, "Invalid clipboard item format"),
  )
  .on(incrementPasteOffset, (state) => ({ ...state, pasteOffset: state.pasteOffset + 1 }))
  .on(clearPasteOffset, (state) => (state.pasteOffset === 0 ? state : { ...state, pasteOffset: 0 }));
