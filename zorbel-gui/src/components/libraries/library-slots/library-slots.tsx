/*
 * Small presentational pieces without state of their own: what is active comes in as a prop, and a
 * click goes out through a callback, so the owner must pass the new value back for the display to
 * change. The buttons set their type explicitly, because a plain button inside a form would submit
 * it.
 */
import type { ReactNode } from "react";
import { classNames } from "#widgets/class-names.ts";
import styles from "./library-slots.module.css";

// What a library puts into the places that the dialog leaves to it: beside the cards, into the bar, or instead of cards.

interface ButtonProps {
  children: ReactNode;
  onClick: () => void;
}

export interface SidebarEntry {
  /**
   * Must be unique among the entries: it serves as the React key, is compared with the active key
   * and is what a click reports.
   */
  key: string;
  label: ReactNode;
  count: number;
}

interface SidebarProps {
  /**
   * A key that matches no entry leaves the whole list unpressed.
   */
  activeKey: string;
  /** Further controls below the list. */
  children?: ReactNode;
  entries: readonly SidebarEntry[];
  title: ReactNode;
  onSelect: (key: string) => void;
}

/** The groups of a library, to go to one of them. */
export function SidebarList({ activeKey, children, entries, title, onSelect }: SidebarProps) {
  return (
    <>
      <div className={styles.sidebarTitle}>{title}</div>
      <div className={styles.sidebarList}>
        {entries.map(({ count, key, label }) => (
          <button
            aria-pressed={key === activeKey}
            className={classNames(styles.sidebarItem, key === activeKey && styles.active)}
            key={key}
            type="button"
            onClick={() => onSelect(key)}
          >
            <span className={styles.sidebarLabel}>{label}</span>
            <span className={styles.sidebarCount}>{count}</span>
          </button>
        ))}
      </div>
      {children}
    </>
  );
}

/**
 * Label and click handler both arrive through the spread.
 */
export function SidebarAction(props: ButtonProps) {
  return <button className={styles.sidebarAction} type="button" {...props} />;
}

/**
 * The flag is taken out before the spread, since the button element knows no such attribute; it
 * becomes the pressed state and a class instead.
 */
export function QuickFilter({ isActive, ...props }: ButtonProps & { isActive: boolean }) {
  return (
    <button
      aria-pressed={isActive}
      className={classNames(styles.quickFilter, isActive && styles.active)}
      type="button"
      {...props}
    />
  );
}

export function HeaderAction({ isSecondary, ...props }: ButtonProps & { isSecondary?: boolean }) {
  return (
    <button className={classNames(styles.headerAction, isSecondary && styles.secondary)} type="button" {...props} />
  );
}

interface EmptyStateProps {
  /**
   * Stands below the description, for instance a button that leads out of the empty view.
   */
  children?: ReactNode;
  description: ReactNode;
  title: ReactNode;
}

export function EmptyState({ children, description, title }: EmptyStateProps) {
  return (
    <div className={styles.emptyState}>
      <div className={styles.emptyTitle}>{title}</div>
      <div className={styles.emptyDescription}>{description}</div>
      {children}
    </div>
  );
}
