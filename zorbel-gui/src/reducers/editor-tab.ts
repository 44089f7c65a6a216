/*
 * Holds the index of the editor tab on show, starting with the blocks tab; activateTab stores any
 * number it gets, so added tabs need no entry here.
 */
import { action, slice } from "#widgets/slice.ts";

// Add-ons put tabs of their own at 3 and up.
export const BLOCKS_TAB_INDEX = 0;
export const COSTUMES_TAB_INDEX = 1;
export const SOUNDS_TAB_INDEX = 2;

export interface EditorTabState {
  activeTabIndex: number;
}
const initialState: EditorTabState = { activeTabIndex: BLOCKS_TAB_INDEX };

export const activateTab = action("zorbel-gui/navigation/ACTIVATE_TAB", (activeTabIndex: number) => ({
  activeTabIndex,
}));

export const editorTabReducer = slice(initialState).on(activateTab, (state, { activeTabIndex }) => ({
  ...state,
  activeTabIndex,
}));
