/*
 * Lays out the bar at the top of the editor: the menus, the title or author, the buttons for the
 * project's page, the save status and the button that folds the bar. The container takes out the
 * few props that are its own and hands the rest on whole, so each part picks what it needs from
 * them and reads the store by itself. The keyboard shortcuts are set up here too, from the command
 * lists of the File and Edit menus. The menus and bar buttons share one `menubar` element, whose
 * key handler moves between them.
 */
import addonsSvg from "lucide-static/icons/puzzle.svg?raw";
import advancedSvg from "lucide-static/icons/sliders-horizontal.svg?raw";
import type { MouseEventHandler } from "react";
import { FormattedMessage, useIntl } from "react-intl";
import { addresses } from "#distribution/product.ts";
import { Button } from "#widgets/buttons/button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { whiteIcon } from "#widgets/icons/index.ts";
import { Box } from "#widgets/layout/box.tsx";
import { Divider } from "#widgets/layout/divider.tsx";
import { moveAlongBar } from "#widgets/menus/menu-keys.ts";
import type { EditorProps } from "../../lib/editor-props.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { openSettingsModal } from "../../reducers/modals.ts";
import { AboutMenu } from "./about-menu.tsx";
import { AuthorInfo } from "./author-info.tsx";
import { CollapseButton, useCollapsedBar } from "./collapse-button.tsx";
import { EditMenu, editCommands } from "./edit-menu.tsx";
import { ErrorMenu } from "./error-menu.tsx";
import { FileMenu, fileCommands } from "./file-menu.tsx";
import styles from "./menu-bar.module.css";
import { MenuBarTitle } from "./menu-bar-title.tsx";
import { ModeMenu } from "./mode-menu.tsx";
import { CommunitySlot, RemixSlot, ShareSlot } from "./project-page-buttons.tsx";
import { ProjectTitleInput } from "./project-title-input.tsx";
import { SaveStatus } from "./save-status.tsx";
import { SettingsMenu } from "./settings-menu/settings-menu.tsx";
import { useShortcuts } from "./use-shortcuts.ts";

/**
 * Both icons are made once, when the module loads, as they depend on no props.
 */
const addonsIcon = whiteIcon(addonsSvg);
const advancedIcon = whiteIcon(advancedSvg);

/**
 * The menus whose entries can have shortcuts. The list stands outside the component, so
 * `useShortcuts` gets the same array at every render. A further menu with shortcuts has to be
 * added here.
 */
const menus = [fileCommands, editCommands];

/**
 * The fields below are the bar's own and are taken out before the other props go to the menus and
 * slots, so the parts inside never see them.
 */
interface Props extends EditorProps {
  /** Shows the button that folds the bar away. */
  canCollapseMenuBar?: boolean;
  className?: string;
  /**
   * Gets true when the bar folds and false when it unfolds, which also happens when
   * `canCollapseMenuBar` turns false while the bar is folded.
   */
  onMenuBarCollapseChange?: (isCollapsed: boolean) => void;
}

/** The bar at the top of the editor. */
export function MenuBarContainer({ className, canCollapseMenuBar = false, onMenuBarCollapseChange, ...props }: Props) {
  // Left out, it counts as true, so only an explicit false removes the File menu. The default
  // holds for this variable alone: the `props` handed on still carry whatever the host gave.
  const { canManageFiles = true } = props;
  const [isCollapsed, toggleCollapsed] = useCollapsedBar(canCollapseMenuBar, onMenuBarCollapseChange);
  // Works from the command lists and the props, not from the menu components, so a shortcut does
  // not need its menu to be open.
  useShortcuts(menus, props);
  return (
    <Box
      className={classNames(className, styles.menuBar, styles.menuBarExpanded, isCollapsed && styles.menuBarCollapsed)}
    >
      <div className={styles.menuBarContent}>
        <div className={styles.mainMenu}>
          <div className={styles.fileGroup} role="menubar" onKeyDown={moveAlongBar}>
            <div>
              <ErrorMenu />
            </div>
            <SettingsMenu {...props} />
            {canManageFiles && <FileMenu {...props} />}
            <EditMenu {...props} />
            {props.isTotallyNormal && <ModeMenu logo={props.logo} />}
            <BarButtons {...props} />
          </div>
          <Divider className={styles.divider} />
          <TitleSlot {...props} />
          <ShareSlot {...props} />
          <RemixSlot {...props} />
          <CommunitySlot {...props} />
          {addresses.tools && (
            <div className={styles.menuBarItem}>
              <a className={styles.feedbackLink} href={addresses.tools} rel="noopener noreferrer" target="_blank">
                <Button className={styles.feedbackButton} role="none" tabIndex={-1}>
                  <FormattedMessage
                    defaultMessage="Tools"
                    description="Link to the product's tools site"
                    id="kx.tools"
                  />
                </Button>
              </a>
            </div>
          )}
        </div>
        <div className={styles.accountInfoGroup}>
          <SaveStatus {...props} />
        </div>
        <AboutMenu onClickAbout={props.onClickAbout} />
      </div>
      {canCollapseMenuBar && <CollapseButton isCollapsed={isCollapsed} onClick={toggleCollapsed} />}
    </Box>
  );
}

/**
 * The two items that open settings directly instead of a menu. Addons appears only if the host
 * passes a handler for it, while Advanced is there regardless, since it just opens a modal through
 * the store.
 */
function BarButtons({ onClickAddonSettings }: EditorProps) {
  const { dispatch } = useEditorStore();
  const intl = useIntl();
  const addons = intl.formatMessage({
    id: "pq.menuBar.addons",
    defaultMessage: "Addons",
    description: "Opens the add-on settings",
  });
  const advanced = intl.formatMessage({
    id: "pq.menuBar.advanced",
    defaultMessage: "Advanced",
    description: "Opens the settings of the running project",
  });
  return (
    <>
      {onClickAddonSettings && <BarButton icon={addonsIcon} label={addons} onClick={onClickAddonSettings} />}
      <BarButton icon={advancedIcon} label={advanced} onClick={() => dispatch(openSettingsModal())} />
    </>
  );
}

/**
 * The label is given as `aria-label` too, because the visible text can be hidden in narrow windows
 * and the icon is hidden from screen readers. `MenuBarTitle` renders a fragment, so its image and
 * text become direct children of this div, where add-ons look for them. `tabIndex` lets the div
 * take the focus, which a plain div cannot.
 */
function BarButton({ icon, label, onClick }: { icon: string; label: string; onClick: MouseEventHandler }) {
  return (
    <div
      aria-label={label}
      className={classNames(styles.menuBarItem, styles.hoverable)}
      role="menuitem"
      tabIndex={0}
      onClick={onClick}
    >
      <MenuBarTitle icon={icon} label={label} />
    </div>
  );
}

/** The field for the title, else whose project this is. */
function TitleSlot({ canEditTitle }: EditorProps) {
  // Both values are read before the branches below, even where the field for the title needs
  // neither, because hooks must run in the same order at every render.
  const { username, thumbnail } = useEditorState((state) => state.zorbelGui.pq.author);
  const projectTitle = useEditorState((state) => state.zorbelGui.projectTitle);
  // The right to edit wins: with it the field shows even if an author is known.
  if (canEditTitle) {
    return (
      <div className={classNames(styles.menuBarItem, styles.growable)}>
        <ProjectTitleInput className={styles.titleFieldGrowable} />
      </div>
    );
  }
  // Without a name there is nobody to credit, so the slot stays empty, even if a thumbnail or a
  // title is there.
  if (!username) return null;
  return (
    <AuthorInfo className={styles.authorInfo} imageUrl={thumbnail} projectTitle={projectTitle} username={username} />
  );
}
