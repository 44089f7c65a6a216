/*
 * Offers the interface mode that is not in force. The theme comes from the store; a click passes
 * the result of `theme.set` to `useChangeTheme`, which stores it, closes the settings menu and
 * persists it.
 */
import moonSvg from "lucide-static/icons/moon.svg?raw";
import sunSvg from "lucide-static/icons/sun.svg?raw";
import { FormattedMessage } from "react-intl";
import { whiteIcon } from "#widgets/icons/index.ts";
import { MenuItem } from "#widgets/menus/menu.tsx";
import { useEditorState } from "../../../lib/store-hooks.ts";
import { GUI_DARK, GUI_LIGHT } from "../../../lib/themes/theme.ts";
import styles from "./settings-menu.module.css";
import { useChangeTheme } from "./use-change-theme.ts";

const moonIcon = whiteIcon(moonSvg);
const sunIcon = whiteIcon(sunSvg);

/** Switches between the light and the dark interface. */
export function GuiThemeMenuItem() {
  const theme = useEditorState((state) => state.zorbelGui.theme.theme);
  const onChangeTheme = useChangeTheme();
  // Anything but `GUI_DARK` counts as light here. Icon and text name the mode a click leads to:
  // while dark, the sun and "Switch To Light Mode".
  const isDark = theme.gui === GUI_DARK;
  return (
    <MenuItem onClick={() => onChangeTheme(theme.set("gui", isDark ? GUI_LIGHT : GUI_DARK))}>
      <div className={styles.option}>
        <img alt="" draggable={false} height={24} src={isDark ? sunIcon : moonIcon} width={24} />
        {isDark ? (
          <FormattedMessage defaultMessage="Switch To Light Mode" description="Interface" id="pq.darkMode" />
        ) : (
          <FormattedMessage defaultMessage="Switch To Dark Mode" description="Interface" id="pq.lightMode" />
        )}
      </div>
    </MenuItem>
  );
}
