import { slice } from "#widgets/slice.ts";

// Add-ons put tabs of their own at 3 and up.
export const BLOCKS_TAB_INDEX = 0;
export const COSTUMES_TAB_INDEX = 1;
export const SOUNDS_TAB_INDEX = 2;

export interface EditorTabState {
  activeTabIndex: number;
}
const initialState: EditorTabState = { activeTabIndex: BLOCKS_TAB_INDEX };

const ACTIVATE_TAB = "zorbel-gui/navigation/ACTIVATE_TAB";

export const editorTabReducer = slice<EditorTabState>(initialState, {
  [ACTIVATE_TAB]: (state, { activeTabIndex }) => ({ ...state, activeTabIndex }),
});

export const activateTab = (activeTabIndex: number) => ({ type: ACTIVATE_TAB, activeTabIndex });
