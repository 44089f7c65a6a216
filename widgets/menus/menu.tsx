import type { KeyboardEventHandler, MouseEventHandler, ReactNode, Ref } from "react";
import { classNames } from "../class-names.ts";
import styles from "./menu.module.css";

/** The side to which a menu grows from its title. */
export type MenuPlace = "left" | "right";

interface MenuProps {
  children: ReactNode;
  className?: string;
  componentRef?: Ref<HTMLUListElement>;
  place?: MenuPlace;
}

export function Menu({ children, className, componentRef, place = "right" }: MenuProps) {
  return (
    <ul className={classNames(styles.menu, className, styles[place])} ref={componentRef} role="menu">
      {children}
    </ul>
  );
}

/** Stands inside a `MenuItem`, after the item's own label. */
export function Submenu({ children, className, componentRef, place = "right" }: MenuProps) {
  return (
    <div className={classNames(styles.submenu, className, styles[place])}>
      <Menu componentRef={componentRef} place={place}>
        {children}
      </Menu>
    </div>
  );
}

interface MenuItemProps {
  /** For an entry that holds more than its own label. */
  "aria-labelledby"?: string;
  children: ReactNode;
  className?: string;
  /** For texts whose language is not known: a long one is cut at its end. */
  dir?: "auto";
  /** Shows the item's submenu. */
  expanded?: boolean;
  /** Only for entries of which one is in force. */
  isSelected?: boolean;
  /** A line above sets the item off from those before. */
  startsSection?: boolean;
  title?: string;
  onClick?: MouseEventHandler<HTMLLIElement>;
  onKeyDown?: KeyboardEventHandler<HTMLLIElement>;
  onMouseEnter?: MouseEventHandler<HTMLLIElement>;
}

export function MenuItem({ children, className, expanded, isSelected, startsSection, ...attributes }: MenuItemProps) {
  return (
    <li
      {...attributes}
      aria-checked={isSelected}
      aria-expanded={expanded}
      className={classNames(
        styles.menuItem,
        styles.hoverable,
        className,
        expanded && styles.expanded,
        startsSection && styles.menuSection,
      )}
      role={isSelected === undefined ? "menuitem" : "menuitemradio"}
      tabIndex={-1}
    >
      {children}
    </li>
  );
}

/** An entry that leads to a page in the web browser. */
export function MenuItemLink({ children, href }: { children: ReactNode; href: string }) {
  return (
    <a className={styles.menuItemLink} href={href} rel="noreferrer" target="_blank">
      <MenuItem>{children}</MenuItem>
    </a>
  );
}
