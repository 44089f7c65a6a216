/*
 * Lets the menu bar be folded away. `useCollapsedBar` keeps the user's choice and returns the
 * state in force with a function that flips it, and `CollapseButton` draws a control from such a
 * pair. The parent hears of changes through effects, after rendering.
 */
import { useEffect, useRef, useState } from "react";
import { defineMessages, useIntl } from "react-intl";
import { classNames } from "#widgets/class-names.ts";
import { useEditorStore } from "../../lib/store-hooks.ts";
import { closeMenu, type MenuName } from "../../reducers/menus.ts";
import styles from "./menu-bar.module.css";

const messages = defineMessages({
  expand: { id: "pq.menuBar.expandMenuBar", defaultMessage: "Expand menu bar", description: "Brings the bar back" },
  collapse: { id: "pq.menuBar.collapseMenuBar", defaultMessage: "Collapse menu bar", description: "Hides the bar" },
});

const topLevelMenus: MenuName[] = [
  "aboutMenu",
  "accountMenu",
  "editMenu",
  "errorsMenu",
  "fileMenu",
  "loginMenu",
  "modeMenu",
  "settingsMenu",
];

/** Whether the bar is folded away, and how to change that. A bar that may no longer fold comes back by itself. */
export function useCollapsedBar(canCollapse: boolean, onChange?: (isCollapsed: boolean) => void) {
  const { dispatch } = useEditorStore();
  const [isChosen, setIsChosen] = useState(false);
  // The choice counts only while folding is allowed, so the bar is already unfolded in the render
  // that loses the permission.
  const isCollapsed = canCollapse && isChosen;
  // Forgetting the choice keeps the bar from folding again by itself when `canCollapse` returns.
  // The condition is false after the reset, so this update during rendering cannot loop.
  if (isChosen && !canCollapse) setIsChosen(false);

  // The ref holds the latest callback, so a new `onChange` function does not set off the effects
  // below.
  const report = useRef(onChange);
  report.current = onChange;
  // Starts as false, so a bar that mounts unfolded reports nothing.
  const reported = useRef(false);
  useEffect(() => {
    if (isCollapsed === reported.current) return;
    reported.current = isCollapsed;
    report.current?.(isCollapsed);
  }, [isCollapsed]);
  // A bar that goes away while folded reports false, or the parent would go on believing that it
  // is folded.
  useEffect(
    () => () => {
      if (reported.current) report.current?.(false);
    },
    [],
  );

  const toggle = () => {
    // Open menus are closed only on the way to folded; their open state lives in the store and
    // would outlast the folding.
    if (!isCollapsed) for (const menu of topLevelMenus) dispatch(closeMenu(menu));
    setIsChosen(!isCollapsed);
  };
  return [isCollapsed, toggle] as const;
}

export function CollapseButton({ isCollapsed, onClick }: { isCollapsed: boolean; onClick: () => void }) {
  // The label names what a click will do, whereas `aria-expanded` tells the present state.
  const label = useIntl().formatMessage(isCollapsed ? messages.expand : messages.collapse);
  return (
    <button
      aria-expanded={!isCollapsed}
      aria-label={label}
      className={styles.collapseButton}
      title={label}
      type="button"
      onClick={onClick}
    >
      <span
        className={classNames(
          styles.collapseIcon,
          isCollapsed ? styles.collapseIconCollapsed : styles.collapseIconExpanded,
        )}
      />
    </button>
  );
}
