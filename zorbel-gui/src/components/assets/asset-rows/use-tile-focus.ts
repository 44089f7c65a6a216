import { type FocusEvent, type KeyboardEvent, useState } from "react";
import type { Box } from "#widgets/geometry.ts";

const tilesIn = (list: Element) => [...list.querySelectorAll<HTMLElement>("[data-za-context-menu-id]")];

/** Where a key leads from one of the tiles, which are given in reading order. */
export function placeAfterKey(key: string, place: number, boxes: readonly Box[], isRtl: boolean): number | undefined {
  const last = boxes.length - 1;
  const { left, top } = boxes[place]!;
  switch (key) {
    case "Home":
      return 0;
    case "End":
      return last;
    case isRtl ? "ArrowLeft" : "ArrowRight":
      return Math.min(place + 1, last);
    case isRtl ? "ArrowRight" : "ArrowLeft":
      return Math.max(place - 1, 0);
    case "ArrowUp":
    case "ArrowDown": {
      const isBeyond = (box: Box) => (key === "ArrowUp" ? box.top < top : box.top > top);
      const rows = boxes.filter(isBeyond).map((box) => box.top);
      const row = key === "ArrowUp" ? Math.max(...rows) : Math.min(...rows);
      const distance = (i: number) => (boxes[i]!.top === row ? Math.abs(boxes[i]!.left - left) : Infinity);
      return rows.length === 0 ? place : boxes.reduce((best, _, i) => (distance(i) < distance(best) ? i : best), place);
    }
  }
}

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
      onFocus: ({ currentTarget, target }: FocusEvent) =>
        setFocused(tilesIn(currentTarget).findIndex((tile) => tile.contains(target))),
      onKeyDown: (event: KeyboardEvent) => {
        const tiles = tilesIn(event.currentTarget);
        const place = tiles.indexOf(event.target as HTMLElement);
        if (place === -1) return;
        const isRtl = getComputedStyle(event.currentTarget).direction === "rtl";
        const boxes = tiles.map((tile) => tile.getBoundingClientRect());
        const next = placeAfterKey(event.key, place, boxes, isRtl);
        if (next === undefined) return;
        event.preventDefault();
        tiles[next]!.focus();
      },
    },
  };
}
