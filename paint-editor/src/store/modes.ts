/*
 * Holds the chosen mode, "SELECT" at first, and refuses a name that is not an own key of
 * `AllModes`.
 */
import { action, slice } from "#widgets/slice.ts";
import { refuse } from "../log.ts";
import { AllModes, type Mode } from "./enums.ts";

export const changeMode = action("zorbel-paint/modes/CHANGE_MODE", (mode: Mode) => ({ mode }));

export const modeReducer = slice<Mode>("SELECT").on(changeMode, (state, { mode }) =>
  Object.hasOwn(AllModes, mode) ? mode : refuse(state, `Mode does not exist: ${mode}`),
);
