/*
 * Holds the flags for how the window is shown; the two actions change full screen and player view,
 * while isEmbedded is set by the start functions in gui.ts.
 */
import { action, slice } from "#widgets/slice.ts";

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

export const setFullScreen = action("zorbel-gui/mode/SET_FULL_SCREEN", (isFullScreen: boolean) => ({ isFullScreen }));
export const setPlayer = action("zorbel-gui/mode/SET_PLAYER", (isPlayerOnly: boolean) => ({ isPlayerOnly }));

/**
 * After setPlayer(false) hasEverEnteredEditor is true, and a later setPlayer(true) keeps it, since
 * the old value counts too.
 */
export const modeReducer = slice(initialState)
  .on(setFullScreen, (state, { isFullScreen }) => ({ ...state, isFullScreen }))
  .on(setPlayer, (state, { isPlayerOnly }) => ({
    ...state,
    isPlayerOnly,
    hasEverEnteredEditor: state.hasEverEnteredEditor || !isPlayerOnly,
  }));
