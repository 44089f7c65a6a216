import type { KeyboardEvent } from "react";
import type { Box } from "./geometry.ts";

/** Boxes of one row may differ by this many pixels: some rise under the pointer and with the focus. */
const RISE = 4;

/** Where a key leads from one of several boxes, which are given in reading order. */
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
      const isBeyond = (box: Box) => (key === "ArrowUp" ? box.top < top - RISE : box.top > top + RISE);
      const rows = boxes.filter(isBeyond).map((box) => box.top);
      const row = key === "ArrowUp" ? Math.max(...rows) : Math.min(...rows);
      const distance = (i: number) =>
        Math.abs(boxes[i]!.top - row) <= RISE ? Math.abs(boxes[i]!.left - left) : Infinity;
      return rows.length === 0 ? place : boxes.reduce((best, _, i) => (distance(i) < distance(best) ? i : best), place);
    }
  }
}

/** Arrows, Home and End move the focus among elements that stand in rows. */
export function moveInRows(event: KeyboardEvent, elements: readonly HTMLElement[]): void {
  const place = elements.indexOf(event.target as HTMLElement);
  if (place === -1) return;
  const isRtl = getComputedStyle(event.currentTarget).direction === "rtl";
  const boxes = elements.map((element) => element.getBoundingClientRect());
  const next = placeAfterKey(event.key, place, boxes, isRtl);
  if (next === undefined) return;
  event.preventDefault();
  elements[next]!.focus();
}
