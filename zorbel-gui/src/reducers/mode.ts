import { slice } from "#widgets/slice.ts";

export interface ModeState {
  isEmbedded: boolean;
  isFullScreen: boolean;
  isPlayerOnly: boolean;
  /** True for good once the editor has been on show. */
  hasEverEnteredEditor: boolean;
}
const initialState: ModeState = {
  isEmbedded: false,
  isFullScreen: false,
  isPlayerOnly: false,
  hasEverEnteredEditor: true,
};

const SET_FULL_SCREEN = "zorbel-gui/mode/SET_FULL_SCREEN";
const SET_PLAYER = "zorbel-gui/mode/SET_PLAYER";

export const modeReducer = slice<ModeState>(initialState, {
  [SET_FULL_SCREEN]: (state, { isFullScreen }) => ({ ...state, isFullScreen }),
  [SET_PLAYER]: (state, { isPlayerOnly }) => ({
    ...state,
    isPlayerOnly,
    hasEverEnteredEditor: state.hasEverEnteredEditor || !isPlayerOnly,
  }),
});

export const setFullScreen = (isFullScreen: boolean) => ({ type: SET_FULL_SCREEN, isFullScreen });
export const setPlayer = (isPlayerOnly: boolean) => ({ type: SET_PLAYER, isPlayerOnly });
