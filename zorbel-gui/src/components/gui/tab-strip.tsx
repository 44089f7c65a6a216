/*
 * Draws the row of tabs and moves between them by key, including tabs that add-ons append to the
 * list outside React. The parent owns the selection and hears of a change through onActivateTab.
 * Keys work on the elements in the page and click the next one, so both kinds of tab take the same
 * path.
 */
import { type KeyboardEvent, type ReactNode, useLayoutEffect, useRef } from "react";
import { classNames } from "#widgets/class-names.ts";
import { clamp } from "#widgets/geometry.ts";
import type { ImageSource } from "#widgets/icons/index.ts";
import { ThemedImage } from "#widgets/icons/themed-image.tsx";
import styles from "./gui.module.css";
import tabStyles from "./tabs.module.css";

export interface Tab {
  icon: ImageSource;
  label: ReactNode;
}

export const tabId = (index: number) => `editor-tab-${index}`;

interface Props {
  activeIndex: number;
  tabs: Tab[];
  onActivateTab: (index: number) => void;
}

/**
 * Direct children only, so nothing nested in a tab is taken for one.
 */
const allTabs = (list: Element) => [...list.querySelectorAll<HTMLElement>(`:scope > .${styles.tab}`)];

/** Tabs of add-ons are reached by key as ours are, though they only have our look. */
function useTabsOfAddons(count: number) {
  const list = useRef<HTMLUListElement>(null);
  useLayoutEffect(() => {
    const element = list.current!;
    const observer = new MutationObserver(() => {
      // Ours come first in the list, so those from count on belong to add-ons.
      for (const tab of allTabs(element).slice(count)) {
        const isSelected = tab.classList.contains(styles.isSelected!);
        Object.assign(tab, { ariaSelected: String(isSelected), role: "tab", tabIndex: isSelected ? 0 : -1 });
      }
    });
    // Watching no attribute but the class keeps the callback from setting itself off by what it
    // writes.
    observer.observe(element, { attributeFilter: ["class"], childList: true, subtree: true });
    return () => observer.disconnect();
  }, [count]);
  return list;
}

function handleKeyDown(event: KeyboardEvent<HTMLUListElement>): void {
  const tabs = allTabs(event.currentTarget).filter((tab) => getComputedStyle(tab).display !== "none");
  const index = tabs.indexOf(event.target as HTMLElement);
  const isRtl = getComputedStyle(event.currentTarget).direction === "rtl";
  // Arrows follow the direction of reading. Enter and space have step 0 and so click the focused
  // tab itself.
  const steps: Record<string, number> = { ArrowRight: isRtl ? -1 : 1, ArrowLeft: isRtl ? 1 : -1, Enter: 0, " ": 0 };
  const step = steps[event.key];
  // Leaves other keys, and those typed into something else in the list, to their usual effect.
  if (index === -1 || step === undefined) return;
  event.preventDefault();
  // Stops at both ends and does not wrap round.
  const next = tabs[clamp(index + step, 0, tabs.length - 1)]!;
  next.click();
  next.focus();
}

/** The tabs over the editor area. Add-ons append theirs. */
export function TabStrip({ activeIndex, tabs, onActivateTab }: Props) {
  const list = useTabsOfAddons(tabs.length);
  return (
    <ul className={styles.tabList} ref={list} role="tablist" onKeyDown={handleKeyDown}>
      {tabs.map(({ icon, label }, index) => {
        // Tab leads to the selected tab alone; the arrows lead to the others.
        const isSelected = index === activeIndex;
        return (
          <li
            aria-selected={isSelected}
            className={classNames(
              styles.tab,
              isSelected && styles.isSelected,
              tabStyles.tab,
              isSelected && tabStyles.tabSelected,
            )}
            id={tabId(index)}
            key={index}
            role="tab"
            tabIndex={isSelected ? 0 : -1}
            onClick={() => onActivateTab(index)}
          >
            <ThemedImage draggable={false} muted={!isSelected} src={icon} />
            {label}
          </li>
        );
      })}
    </ul>
  );
}
