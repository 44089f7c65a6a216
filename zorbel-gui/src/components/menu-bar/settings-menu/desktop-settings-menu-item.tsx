/*
 * Draws the settings menu's desktop entry and hands its click straight to the caller. It neither
 * closes the menu nor opens a window itself, so `onClick` has to see to both.
 */
import desktopSvg from "lucide-static/icons/monitor-cog.svg?raw";
import { FormattedMessage } from "react-intl";
import { whiteIcon } from "#widgets/icons/index.ts";
import { MenuItem } from "#widgets/menus/menu.tsx";
import styles from "./settings-menu.module.css";

/**
 * Built once when the module loads and shared by all renders.
 */
const desktopIcon = whiteIcon(desktopSvg);

export function DesktopSettingsMenuItem({ onClick }: { onClick: () => void }) {
  return (
    <MenuItem onClick={onClick}>
      <div className={styles.option}>
        <img alt="" draggable={false} height={24} src={desktopIcon} width={24} />
        <FormattedMessage
          defaultMessage="Desktop Settings"
          description="Opens the window with the application's settings"
          id="pq.menuBar.desktopSettings"
        />
      </div>
    </MenuItem>
  );
}
