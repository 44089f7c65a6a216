import { useEffect, useState } from "react";
import styles from "./launcher.module.css";

const BUTTON = { width: 40, height: 38 };
/** From the page's edge. A window stands there at first, and the button leaves free the three that a window may have. */
const BESIDE_WINDOW_BUTTONS = 84;

/** Where the button stands, and how large it is there. */
type Corner = typeof BUTTON & { x: number; y: number };

/** Behind the tabs, at the end of the column that they lead to. In a low row the button is smaller. */
function endOfTabs(column: Element, tabs: Element, isRtl: boolean): Corner {
  let { left, right } = column.getBoundingClientRect();
  const { bottom, height: room, top } = tabs.getBoundingClientRect();
  const height = Math.min(BUTTON.height, room - 4);
  const width = height + BUTTON.width - BUTTON.height;
  // When the stage is hidden, its buttons stand over an end of the column.
  const buttons = document.querySelector('[class^="stage-header_stage-size-row_"]')?.getBoundingClientRect();
  if (buttons && buttons.left < right && buttons.right > right - width) right = buttons.left;
  if (buttons && buttons.right > left && buttons.left < left + width) left = buttons.right;
  // As seen from the start of a page that is larger than the window: scrolled away, the tabs lie below the menu bar.
  const { scrollX, scrollY } = window;
  const { clientWidth, scrollWidth } = document.documentElement;
  const x = isRtl ? left + 8 - (scrollWidth - clientWidth) : right - 8 - width;
  return { x: x + scrollX, y: (top + bottom - height) / 2 + scrollY, width, height };
}

function belowMenuBar(isRtl: boolean): Corner {
  const bar = document.querySelector<HTMLElement>('[class*="gui_menu-bar-position_"]');
  const x = isRtl ? BESIDE_WINDOW_BUTTONS : innerWidth - BESIDE_WINDOW_BUTTONS - BUTTON.width;
  const isThere = bar && !bar.matches('[class*="menu-bar_menu-bar-collapsed_"]');
  return { x, y: isThere ? bar.offsetHeight : 0, ...BUTTON };
}

/**
 * Where the agent's button stands until somebody moves it: below the page's corner. In columns the buttons of the stage are
 * there, and it goes to the tabs.
 */
export function useLauncherCorner(tabs: Element | null, isRtl: boolean): Corner {
  const [corner, setCorner] = useState(() => belowMenuBar(isRtl));
  useEffect(() => {
    const column = tabs?.closest('[class^="gui_tabs_"]');
    const follow = () => setCorner(tabs && column?.isConnected ? endOfTabs(column, tabs, isRtl) : belowMenuBar(isRtl));
    // It grows and shrinks with the stage beside it, and may change places with it.
    const observer = new ResizeObserver(follow);
    if (column) observer.observe(column);
    tabs?.classList.add(styles.tabsBeside);
    follow();
    window.addEventListener("resize", follow);
    return () => {
      observer.disconnect();
      tabs?.classList.remove(styles.tabsBeside);
      window.removeEventListener("resize", follow);
    };
  }, [isRtl, tabs]);
  return corner;
}
