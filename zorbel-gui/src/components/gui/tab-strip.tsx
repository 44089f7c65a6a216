import type { KeyboardEvent, ReactNode } from "react";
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

/** The tabs over the editor area. Add-ons append theirs. */
export function TabStrip({ activeIndex, tabs, onActivateTab }: Props) {
  const handleKeyDown = (event: KeyboardEvent<HTMLLIElement>, index: number) => {
    const isRtl = getComputedStyle(event.currentTarget).direction === "rtl";
    const steps: Record<string, number> = { ArrowRight: isRtl ? -1 : 1, ArrowLeft: isRtl ? 1 : -1, Enter: 0, " ": 0 };
    const step = steps[event.key];
    if (step === undefined) return;
    event.preventDefault();
    const next = clamp(index + step, 0, tabs.length - 1);
    onActivateTab(next);
    document.getElementById(tabId(next))?.focus();
  };
  return (
    <ul className={styles.tabList} role="tablist">
      {tabs.map(({ icon, label }, index) => {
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
            onKeyDown={(event) => handleKeyDown(event, index)}
          >
            <ThemedImage draggable={false} muted={!isSelected} src={icon} />
            {label}
          </li>
        );
      })}
    </ul>
  );
}
