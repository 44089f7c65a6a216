import { type MouseEvent, type ReactNode, useEffect, useRef } from "react";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { closeMenu, type MenuName, openMenu } from "../../reducers/menus.ts";
import { classNames } from "../class-names.ts";
import { Menu } from "../menu/menu.tsx";
import styles from "./menu-bar.module.css";

interface Props {
  /** The entries. */
  children: ReactNode;
  /** Stands at the end of the bar, so that its menu grows towards the start. */
  isAtEnd?: boolean;
  menu: MenuName;
  title: ReactNode;
}

/** A title of the bar with its dropdown. A click on the title opens and closes it, one anywhere else closes it. */
export function MenuBarMenu({ children, isAtEnd = false, menu, title }: Props) {
  const { dispatch } = useEditorStore();
  const isOpen = useEditorState((state) => state.zorbelGui.menus[menu]);
  const isRtl = useEditorState((state) => state.locales.isRtl);
  const element = useRef<HTMLDivElement>(null);
  const dropdown = useRef<HTMLDivElement>(null);

  useEffect(() => {
    if (!isOpen) return;
    const handleRelease = (event: PointerEvent) => {
      if (!element.current?.contains(event.target as Node)) dispatch(closeMenu(menu));
    };
    const handleKeyDown = (event: KeyboardEvent) => {
      if (event.key === "Escape") dispatch(closeMenu(menu));
    };
    // The code area keeps the events of its own presses to itself.
    document.addEventListener("pointerup", handleRelease, true);
    document.addEventListener("keydown", handleKeyDown);
    return () => {
      document.removeEventListener("pointerup", handleRelease, true);
      document.removeEventListener("keydown", handleKeyDown);
    };
  }, [dispatch, isOpen, menu]);

  const handleClick = (event: MouseEvent) => {
    if (dropdown.current?.contains(event.target as Node)) return;
    dispatch(isOpen ? closeMenu(menu) : openMenu(menu));
  };

  return (
    <div
      className={classNames(styles.menuBarItem, styles.hoverable, isOpen && styles.active)}
      ref={element}
      onClick={handleClick}
    >
      {title}
      <div className={styles.menuBarMenu} ref={dropdown}>
        {isOpen && <Menu place={isRtl === isAtEnd ? "right" : "left"}>{children}</Menu>}
      </div>
    </div>
  );
}
