import {
  type FocusEvent,
  type KeyboardEvent,
  type MouseEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useRef,
} from "react";
import { flushSync } from "react-dom";
import { isFirstClick } from "#widgets/buttons/first-click.ts";
import { classNames } from "#widgets/class-names.ts";
import { Menu } from "#widgets/menus/menu.tsx";
import { focusFirstEntry, moveInList } from "#widgets/menus/menu-keys.ts";
import { useKeys } from "../../lib/keys.ts";
import { useEditorState, useEditorStore } from "../../lib/store-hooks.ts";
import { closeMenu, type MenuName, openMenu } from "../../reducers/menus.ts";
import styles from "./menu-bar.module.css";

interface Props {
  /** The entries. */
  children: ReactNode;
  /** Stands at the end of the bar, so that its menu grows towards the start. */
  isAtEnd?: boolean;
  /** Names the menu where its title is only an icon. */
  label: string;
  menu: MenuName;
  title: ReactNode;
}

/** A title of the bar with its dropdown. A click on the title opens and closes it, one anywhere else closes it. */
export function MenuBarMenu({ children, isAtEnd = false, label, menu, title }: Props) {
  const { dispatch } = useEditorStore();
  const isOpen = useEditorState((state) => state.zorbelGui.menus[menu]);
  const isRtl = useEditorState((state) => state.locales.isRtl);
  const element = useRef<HTMLDivElement>(null);
  const dropdown = useRef<HTMLDivElement>(null);

  // What add-ons put over the page makes way for the entries.
  useLayoutEffect(() => {
    if (!isOpen) return;
    document.body.classList.add("menu-open");
    return () => document.body.classList.remove("menu-open");
  }, [isOpen]);
  useEffect(() => {
    if (!isOpen) return;
    const handleRelease = (event: PointerEvent) => {
      if (!element.current?.contains(event.target as Node)) dispatch(closeMenu(menu));
    };
    // The code area keeps the events of its own presses to itself.
    document.addEventListener("pointerup", handleRelease, true);
    return () => document.removeEventListener("pointerup", handleRelease, true);
  }, [dispatch, isOpen, menu]);
  // The bar may lose a menu while it is open, which would come back open.
  useEffect(() => () => void dispatch(closeMenu(menu)), [dispatch, menu]);
  useKeys({ closeMenu: isOpen && (() => dispatch(closeMenu(menu))) });

  const handleClick = (event: MouseEvent) => {
    if (dropdown.current?.contains(event.target as Node) || !isFirstClick(event)) return;
    dispatch(isOpen ? closeMenu(menu) : openMenu(menu));
  };

  const handleKeyDown = (event: KeyboardEvent<HTMLElement>) => {
    const { currentTarget: itself, key } = event;
    const entry = (event.target as Element).closest("li");
    if (key === "Escape" && isOpen) itself.focus();
    else if (!entry && ["ArrowDown", "Enter", " "].includes(key)) {
      flushSync(() => dispatch(openMenu(menu)));
      focusFirstEntry(dropdown.current?.firstElementChild);
    } else if (entry && (key === "Enter" || key === " ")) {
      // Dialogs give the focus back to what had it, and by then the entry may be gone.
      itself.focus();
      flushSync(() => entry.click());
      if (entry.isConnected && document.activeElement === itself) entry.focus();
    } else if (!moveInList(event)) return;
    event.preventDefault();
  };
  const handleBlur = ({ currentTarget, relatedTarget }: FocusEvent) => {
    if (isOpen && relatedTarget && !currentTarget.contains(relatedTarget)) dispatch(closeMenu(menu));
  };

  return (
    <div
      aria-expanded={isOpen}
      aria-haspopup="menu"
      aria-label={label}
      className={classNames(styles.menuBarItem, styles.hoverable, isOpen && styles.active)}
      ref={element}
      role="menuitem"
      tabIndex={0}
      onBlur={handleBlur}
      onClick={handleClick}
      onKeyDown={handleKeyDown}
    >
      {title}
      <div className={styles.menuBarMenu} ref={dropdown}>
        {isOpen && <Menu place={isRtl === isAtEnd ? "right" : "left"}>{children}</Menu>}
      </div>
    </div>
  );
}
