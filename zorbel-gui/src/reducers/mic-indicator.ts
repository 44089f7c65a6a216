import { slice } from "./slice.ts";

/** Whether a project is listening through the microphone. */
export const micIndicatorInitialState: boolean = false;

const UPDATE = "zorbel-gui/mic-indicator/UPDATE";

export const micIndicatorReducer = slice<boolean>(micIndicatorInitialState, {
  [UPDATE]: (_state, { visible }) => visible,
});

export const updateMicIndicator = (visible: boolean) => ({ type: UPDATE, visible });
