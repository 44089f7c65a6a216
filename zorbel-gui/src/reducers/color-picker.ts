import { action, slice } from "#widgets/slice.ts";

export type ColorCallback = (color: string) => void;

export interface ColorPickerState {
  /** The stage is picking a colour. */
  active: boolean;
  /** Who gets the colour; called by the store's middleware. */
  callback: ColorCallback | null;
}
const initialState: ColorPickerState = { active: false, callback: null };

export const activateColorPicker = action(
  "zorbel-gui/color-picker/ACTIVATE_COLOR_PICKER",
  (callback: ColorCallback) => ({ callback }),
);
/** Without a colour the picking was given up, and nobody is told. */
export const deactivateColorPicker = action(
  "zorbel-gui/color-picker/DEACTIVATE_COLOR_PICKER",
  (color?: string): { color?: string } => ({ color }),
);

export const colorPickerReducer = slice(initialState)
  .on(activateColorPicker, (_state, { callback }) => ({ active: true, callback }))
  .on(deactivateColorPicker, () => initialState);
