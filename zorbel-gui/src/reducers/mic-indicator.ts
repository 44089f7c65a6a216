import { slice } from "#widgets/slice.ts";

const UPDATE = "zorbel-gui/mic-indicator/UPDATE";

/** Whether a project is listening through the microphone. */
export const micIndicatorReducer = slice<boolean>(false, {
  [UPDATE]: (_state, { visible }) => visible,
});

export const updateMicIndicator = (visible: boolean) => ({ type: UPDATE, visible });
