import { slice } from "#widgets/slice.ts";
import { detectTheme } from "../lib/themes/detect.ts";
import type { Theme } from "../lib/themes/theme.ts";

export interface ThemeState {
  theme: Theme;
}
const initialState: ThemeState = { theme: detectTheme() };

const SET_THEME = "zorbel-gui/theme/SET_THEME";

export const themeReducer = slice<ThemeState>(initialState, {
  [SET_THEME]: (state, { theme }) => ({ ...state, theme }),
});

export const setTheme = (theme: Theme) => ({ type: SET_THEME, theme });
