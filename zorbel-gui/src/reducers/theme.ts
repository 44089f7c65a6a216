/*
 * Holds the theme in use, which setTheme replaces.
 */
import { action, slice } from "#widgets/slice.ts";
import { detectTheme } from "../lib/themes/detect.ts";
import type { Theme } from "../lib/themes/theme.ts";

export interface ThemeState {
  theme: Theme;
}
/**
 * Detected once, when this module is first loaded. Later changes come through setTheme alone.
 */
const initialState: ThemeState = { theme: detectTheme() };

export const setTheme = action("zorbel-gui/theme/SET_THEME", (theme: Theme) => ({ theme }));

export const themeReducer = slice(initialState).on(setTheme, (state, { theme }) => ({ ...state, theme }));
