import { action, slice } from "#widgets/slice.ts";

export const updateMicIndicator = action("zorbel-gui/mic-indicator/UPDATE", (visible: boolean) => ({ visible }));

/** Whether a project is listening through the microphone. */
export const micIndicatorReducer = slice(false).on(updateMicIndicator, (_state, { visible }) => visible);
