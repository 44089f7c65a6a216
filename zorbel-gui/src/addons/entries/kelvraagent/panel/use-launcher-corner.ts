import { useEffect, useState } from "react";
import { queryActive } from "../../../../lib/active-root.ts";
import { usePageSize } from "../window/use-page-size.ts";

export const BUTTON = { width: 40, height: 38 };
const BELOW_MENU_BAR = 48;

interface Corner {
  x: number;
  y: number;
}

/** The end of the row of tabs, where nothing else stands. */
function endOfTabs(tabs: Element, isRtl: boolean): Corner {
  const { bottom, left, right, top } = tabs.getBoundingClientRect();
  return { x: isRtl ? left + 8 : right - 8 - BUTTON.width, y: (top + bottom - BUTTON.height) / 2 };
}

/**
 * Where the agent's button stands until somebody moves it: in the page's corner. In columns the buttons of the stage are
 * there, and it goes to the tabs.
 */
export function useLauncherCorner(isInColumns: boolean, isRtl: boolean): Corner {
  const page = usePageSize();
  const [inRow, setInRow] = useState<Corner | null>(null);
  useEffect(() => {
    const tabs = isInColumns && queryActive('[class^="gui_tab-list_"]');
    if (!tabs) return setInRow(null);
    // It grows and shrinks with the stage beside it.
    const observer = new ResizeObserver(() => setInRow(endOfTabs(tabs, isRtl)));
    observer.observe(tabs);
    return () => observer.disconnect();
  }, [isInColumns, isRtl]);
  return inRow ?? { x: isRtl ? 16 : page.width - 16 - BUTTON.width, y: BELOW_MENU_BAR };
}
