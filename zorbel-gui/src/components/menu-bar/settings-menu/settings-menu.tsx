/*
 * Builds the Settings menu of the menu bar from the props of the editor. Language and theme
 * entries depend on two flags, the desktop entry on whether a handler was given, and the custom
 * block colors callback on `onClickAddonSettings`. The language and light/dark entries close the
 * menu themselves, whereas the editor's settings and the desktop settings are wrapped in
 * `thenClose`. The default project entries call their functions directly.
 */
import gearSvg from "lucide-static/icons/settings.svg?raw";
import { FormattedMessage, useIntl } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { whiteIcon } from "#widgets/icons/index.ts";
import { MenuItem } from "#widgets/menus/menu.tsx";
import type { EditorProps } from "../../../lib/editor-props.ts";
import { useEditorStore } from "../../../lib/store-hooks.ts";
import { closeSettingsMenu } from "../../../reducers/menus.ts";
import { openKelvraSettingsModal } from "../../../reducers/modals.ts";
import { restoreDefaultProject, setDefaultProject } from "../default-project.ts";
import { MenuBarMenu } from "../menu-bar-menu.tsx";
import { MenuBarTitle } from "../menu-bar-title.tsx";
import { AccentMenu } from "./accent-menu.tsx";
import { BlockColorsMenu } from "./block-colors-menu.tsx";
import { DesktopSettingsMenuItem } from "./desktop-settings-menu-item.tsx";
import { GuiThemeMenuItem } from "./gui-theme-menu-item.tsx";
import { LanguageMenu } from "./language-menu.tsx";
import styles from "./settings-menu.module.css";

const gearIcon = whiteIcon(gearSvg);

export function SettingsMenu(props: EditorProps) {
  // A flag that is left out counts as allowed; only an explicit false takes its entries away.
  const { canChangeLanguage = true, canChangeTheme = true, onClickAddonSettings, onClickDesktopSettings } = props;
  // The whole store is kept, not just `dispatch`, because the default project entry reads the vm
  // from the state at the moment of the click.
  const store = useEditorStore();
  const intl = useIntl();
  // With both flags false the whole menu goes, including the entries that do not depend on them.
  // The return stands after the hooks, which must run in the same order in each render.
  if (!canChangeLanguage && !canChangeTheme) return null;

  // Gives a click handler, so calling it during render runs nothing yet. The action comes first:
  // should it throw, the menu stays open.
  const thenClose = (act: () => void) => () => {
    act();
    store.dispatch(closeSettingsMenu());
  };
  // Formatted to a string rather than an element, as it serves both as the menu's label and as its
  // title's.
  const title = intl.formatMessage({
    id: "gui.menuBar.settings",
    defaultMessage: "Settings",
    description: "Title of the Settings menu",
  });
  return (
    <MenuBarMenu
      label={title}
      menu="settingsMenu"
      title={<MenuBarTitle hasCaret icon={gearIcon} label={title} labelClassName={styles.dropdownLabel} />}
    >
      <MenuItem
        className={classNames(styles.engineSettingsItem, styles.withoutIcon)}
        startsSection
        onClick={thenClose(() => store.dispatch(openKelvraSettingsModal()))}
      >
        <FormattedMessage
          defaultMessage="{BRAND} Settings"
          description="Opens the editor's own settings"
          id="pq.menuBar.kelvraSettings"
        />
      </MenuItem>
      {canChangeLanguage && <LanguageMenu />}
      {canChangeTheme && (
        <>
          <GuiThemeMenuItem />
          <BlockColorsMenu
            onOpenCustomSettings={onClickAddonSettings && (() => onClickAddonSettings("editor-theme3"))}
          />
          <AccentMenu />
        </>
      )}
      {onClickDesktopSettings && <DesktopSettingsMenuItem onClick={thenClose(onClickDesktopSettings)} />}
      <MenuItem className={styles.withoutIcon} onClick={() => setDefaultProject(store.getState().zorbelGui.vm, intl)}>
        <FormattedMessage
          defaultMessage="Set as default project"
          description="New projects begin as this one"
          id="gui.menuBar.setDefaultProject"
        />
      </MenuItem>
      <MenuItem className={styles.withoutIcon} onClick={restoreDefaultProject}>
        <FormattedMessage
          defaultMessage="Restore to original default project"
          description="New projects begin as they did at first"
          id="gui.menuBar.restoreDefaultProject"
        />
      </MenuItem>
    </MenuBarMenu>
  );
}
