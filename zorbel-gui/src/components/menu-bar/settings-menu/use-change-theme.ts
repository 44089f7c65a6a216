import { useEditorStore } from "../../../lib/store-hooks.ts";
import { persistTheme } from "../../../lib/themes/detect.ts";
import type { Theme } from "../../../lib/themes/theme.ts";
import { closeSettingsMenu } from "../../../reducers/menus.ts";
import { setTheme } from "../../../reducers/theme.ts";

/** Puts a new look in force, in this window and the next. */
export function useChangeTheme(): (theme: Theme) => void {
  const { dispatch } = useEditorStore();
  return (theme) => {
    dispatch(setTheme(theme));
    dispatch(closeSettingsMenu());
    persistTheme(theme);
  };
}
