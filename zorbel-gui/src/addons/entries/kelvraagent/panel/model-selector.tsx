/*
 * Shows the current model on a button and the others to choose from in a menu below it. Only
 * whether the menu is open is kept here; the choice itself comes in as a prop and goes out through
 * a callback. While the menu is open, listeners on the document close it on Escape or on a press
 * elsewhere.
 */
import chevron from "lucide-static/icons/chevron-down.svg?raw";
import { useEffect, useRef, useState } from "react";
import { classNames } from "#widgets/class-names.ts";
import type { FlattenedModel } from "../chat/types.ts";
import { Icon } from "../icon.tsx";
import { msg } from "../texts.ts";
import styles from "./shell.module.css";

interface Props {
  /**
   * Should an id occur twice, the place in the list keeps the keys apart, and both entries are
   * marked as chosen.
   */
  models: readonly FlattenedModel[];
  /**
   * With null, or with an empty display name, the button shows a text from the message table
   * instead.
   */
  current: FlattenedModel | null;
  onSelect: (id: string) => void;
}

/** Chooses who answers. */
export function ModelSelector({ models, current, onSelect }: Props) {
  const [isOpen, setOpen] = useState(false);
  const anchor = useRef<HTMLDivElement>(null);

  useEffect(() => {
    if (!isOpen) return;
    const controller = new AbortController();
    const { signal } = controller;
    const close = () => setOpen(false);
    // A press on the button itself counts as inside. Closed here already, the menu would be opened
    // again by the click that follows.
    const closeOutside = ({ target }: Event) => anchor.current?.contains(target as Node) || close();
    // Capturing notices the press even if an element further down stops it from bubbling.
    document.addEventListener("mousedown", closeOutside, { signal, capture: true });
    document.addEventListener("keydown", ({ key }) => key === "Escape" && close(), { signal });
    // One abort removes both listeners, when the menu closes or the component goes away.
    return () => controller.abort();
  }, [isOpen]);

  return (
    <div className={styles.modelSelector} ref={anchor}>
      <button
        type="button"
        aria-expanded={isOpen}
        aria-haspopup="listbox"
        className={classNames(styles.modelSelectorTrigger, isOpen && styles.modelSelectorTriggerActive)}
        title={current?.displayName || msg("window.choose-model")}
        onClick={() => setOpen(!isOpen)}
      >
        <span className={styles.modelSelectorText}>{current?.displayName || msg("window.no-model")}</span>
        <Icon drawing={chevron} className={styles.modelSelectorChevron} />
      </button>
      {isOpen && (
        <div aria-label={msg("window.choose-model")} className={styles.modelMenu} role="listbox">
          {models.map(({ id, displayName, modelName }, place) => (
            <button
              key={`${place} ${id}`}
              type="button"
              aria-selected={id === current?.id}
              className={classNames(styles.modelMenuItem, id === current?.id && styles.modelMenuItemActive)}
              role="option"
              title={`${displayName} (${modelName})`}
              onClick={() => {
                // Also called when the current model is chosen again; nothing here compares the
                // two.
                onSelect(id);
                setOpen(false);
              }}
            >
              {displayName}
            </button>
          ))}
        </div>
      )}
    </div>
  );
}
