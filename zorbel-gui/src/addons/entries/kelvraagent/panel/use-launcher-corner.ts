import { useEffect, useState } from "react";
import { queryActive } from "../../../../lib/active-root.ts";
import { usePageSize } from "../window/use-page-size.ts";

export const BUTTON = { width: 40, height: 38 };
const BELOW_MENU_BAR = 48;
/** From the page's edge. The stage's window stands there at first, and the button leaves free those that it has itself. */
const BESIDE_WINDOW_BUTTONS = 72;

interface Corner {
  x: number;
  y: number;
}

/** Behind the tabs, at the end of the column that they lead to. */
function endOfTabs(column: Element, tabs: Element, isRtl: boolean): Corner {
  const { left, right } = column.getBoundingClientRect();
  const { bottom, top } = tabs.getBoundingClientRect();
  return { x: isRtl ? left + 8 : right - 8 - BUTTON.width, y: (top + bottom - BUTTON.height) / 2 };
}

/**
 * Where the agent's button stands until somebody moves it: below the page's corner. In columns the buttons of the stage are
 * there, and it goes to the tabs.
 */
export function useLauncherCorner(isInColumns: boolean, isRtl: boolean): Corner {
  const page = usePageSize();
  const [inRow, setInRow] = useState<Corner | null>(null);
  useEffect(() => {
    if (!isInColumns) return setInRow(null);
    let column: Element | null = null;
    // Another language makes them anew.
    const follow = () => {
      const tabs = queryActive('[class^="gui_tab-list_"]');
      const found = tabs?.closest('[class^="gui_tabs_"]') ?? null;
      if (found !== column) {
        observer.disconnect();
        column = found;
        if (found) observer.observe(found);
      }
      setInRow(tabs && found && endOfTabs(found, tabs, isRtl));
    };
    // It grows and shrinks with the stage beside it, and may change places with it.
    const observer = new ResizeObserver(follow);
    follow();
    window.addEventListener("resize", follow);
    return () => {
      observer.disconnect();
      window.removeEventListener("resize", follow);
    };
  }, [isInColumns, isRtl]);
  return (
    inRow ?? {
      x: isRtl ? BESIDE_WINDOW_BUTTONS : page.width - BESIDE_WINDOW_BUTTONS - BUTTON.width,
      y: BELOW_MENU_BAR,
    }
  );
}
