import { type FocusEvent, type KeyboardEvent, useState } from "react";
import { moveInRows } from "#widgets/move-in-rows.ts";

const tilesIn = (list: Element) => [...list.querySelectorAll<HTMLElement>("[data-za-context-menu-id]")];

/**
 * The tiles of a list are one stop for the Tab key: it enters at the selected one, and the arrows go on from there. The
 * handlers belong to the list.
 */
export function useTileFocus(selected: number) {
  const [focused, setFocused] = useState(-1);
  return {
    stop: focused === -1 ? Math.max(selected, 0) : focused,
    handlers: {
      onBlur: ({ currentTarget, relatedTarget }: FocusEvent) => {
        if (!currentTarget.contains(relatedTarget)) setFocused(-1);
      },
      onFocus: ({ currentTarget, target }: FocusEvent) => {
        // A tile that was only pressed has given the focus away again.
        if (target !== document.activeElement) return;
        setFocused(tilesIn(currentTarget).findIndex((tile) => tile.contains(target)));
      },
      onKeyDown: (event: KeyboardEvent) => moveInRows(event, tilesIn(event.currentTarget)),
    },
  };
}
