import infoSvg from "lucide-static/icons/info.svg?raw";
import { useIntl } from "react-intl";
import type { HostCommand } from "../../lib/editor-props.ts";
import { useEditorStore } from "../../lib/store-hooks.ts";
import { closeAboutMenu } from "../../reducers/menus.ts";
import { Button } from "../button/button.tsx";
import { classNames } from "../class-names.ts";
import { whiteIcon } from "../icons/index.ts";
import { MenuItem } from "../menu/menu.tsx";
import styles from "./menu-bar.module.css";
import { MenuBarMenu } from "./menu-bar-menu.tsx";

const aboutIcon = whiteIcon(infoSvg);

/** One command of the host is a button, several are a menu. */
export function AboutMenu({ onClickAbout }: { onClickAbout?: (() => void) | HostCommand[] }) {
  const { dispatch } = useEditorStore();
  const label = useIntl().formatMessage({
    id: "gui.menuBar.about",
    defaultMessage: "About",
    description: "Names the icon at the end of the bar",
  });
  if (!onClickAbout) return null;
  if (!Array.isArray(onClickAbout)) {
    return (
      <Button
        aria-label={label}
        className={classNames(styles.menuBarItem, styles.hoverable)}
        iconClassName={styles.aboutIcon}
        iconSrc={aboutIcon}
        onClick={() => onClickAbout()}
      />
    );
  }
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
