import type { MouseEventHandler, ReactNode, Ref } from "react";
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
    <ul className={classNames(styles.menu, className, styles[place])} ref={componentRef}>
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
  children: ReactNode;
  className?: string;
  /** Shows the item's submenu. */
  expanded?: boolean;
  /** A line above sets the item off from those before. */
  startsSection?: boolean;
  title?: string;
  onClick?: MouseEventHandler<HTMLLIElement>;
  onMouseEnter?: MouseEventHandler<HTMLLIElement>;
}

export function MenuItem({ children, className, expanded, startsSection, ...attributes }: MenuItemProps) {
  return (
    <li
      {...attributes}
      className={classNames(
        styles.menuItem,
        styles.hoverable,
        className,
        expanded && styles.expanded,
        startsSection && styles.menuSection,
      )}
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
