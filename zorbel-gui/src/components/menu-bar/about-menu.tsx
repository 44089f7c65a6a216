/*
 * Offers the host's "about" action at the end of the menu bar, in a form that depends on what the
 * host passes. Nothing gives no control, a function gives a plain button, and an array gives a
 * dropdown with one entry for each command.
 */
import infoSvg from "lucide-static/icons/info.svg?raw";
import { defineMessages, useIntl } from "react-intl";
import { Button } from "#widgets/buttons/button.tsx";
import { classNames } from "#widgets/class-names.ts";
import { whiteIcon } from "#widgets/icons/index.ts";
import { MenuItem } from "#widgets/menus/menu.tsx";
import type { HostCommand } from "../../lib/editor-props.ts";
import { useEditorStore } from "../../lib/store-hooks.ts";
import { closeAboutMenu } from "../../reducers/menus.ts";
import styles from "./menu-bar.module.css";
import { MenuBarMenu } from "./menu-bar-menu.tsx";

const aboutIcon = whiteIcon(infoSvg);

const messages = defineMessages({
  about: { id: "gui.menuBar.about", defaultMessage: "About", description: "Names the icon at the end of the bar" },
});

/**
 * The click event is dropped here, so a callback of the host runs without arguments.
 */
export function AboutButton({ onClick }: { onClick: () => void }) {
  return (
    <Button
      aria-label={useIntl().formatMessage(messages.about)}
      className={classNames(styles.menuBarItem, styles.hoverable)}
      iconClassName={styles.aboutIcon}
      iconSrc={aboutIcon}
      onClick={() => onClick()}
    />
  );
}

/** One command of the host is a button, several are a menu. */
export function AboutMenu({ onClickAbout }: { onClickAbout?: (() => void) | HostCommand[] }) {
  // Both hooks come before the early returns, because React needs the same hooks to run on each
  // render whatever the prop holds.
  const { dispatch } = useEditorStore();
  const label = useIntl().formatMessage(messages.about);
  if (!onClickAbout) return null;
  // An empty array is still an array, so it goes on to a menu without entries.
  if (!Array.isArray(onClickAbout)) return <AboutButton onClick={onClickAbout} />;
  return (
    <MenuBarMenu
      isAtEnd
      label={label}
      menu="aboutMenu"
      title={<img alt="" aria-hidden className={styles.aboutIcon} draggable={false} src={aboutIcon} title={label} />}
    >
      {onClickAbout.map(({ title, onClick }) => (
        <MenuItem
          key={title}
          onClick={() => {
            // The command runs before the menu closes; if it throws, the menu stays open.
            onClick();
            dispatch(closeAboutMenu());
          }}
        >
          {title}
        </MenuItem>
      ))}
    </MenuBarMenu>
  );
}
