import { slice } from "#widgets/slice.ts";

export type ColorCallback = (color: string) => void;

export interface ColorPickerState {
  /** The stage is picking a colour. */
  active: boolean;
  /** Who gets the colour; called by the store's middleware. */
  callback: ColorCallback | null;
}
const initialState: ColorPickerState = { active: false, callback: null };

const ACTIVATE_COLOR_PICKER = "zorbel-gui/color-picker/ACTIVATE_COLOR_PICKER";
export const DEACTIVATE_COLOR_PICKER = "zorbel-gui/color-picker/DEACTIVATE_COLOR_PICKER";

export const colorPickerReducer = slice<ColorPickerState>(initialState, {
  [ACTIVATE_COLOR_PICKER]: (_state, { callback }) => ({ active: true, callback }),
  [DEACTIVATE_COLOR_PICKER]: () => initialState,
});

export const activateColorPicker = (callback: ColorCallback) => ({ type: ACTIVATE_COLOR_PICKER, callback });
/** Without a colour the picking was given up, and nobody is told. */
export const deactivateColorPicker = (color?: string) => ({ type: DEACTIVATE_COLOR_PICKER, color });
