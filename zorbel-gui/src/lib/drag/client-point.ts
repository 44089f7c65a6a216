import type { Box, Point } from "#widgets/geometry.ts";

type PointerLike = Pick<MouseEvent, "clientX" | "clientY"> | Pick<TouchEvent, "touches" | "changedTouches">;

/** Where in the window a mouse, touch or pointer event happened. */
export function eventClientPoint(event: PointerLike): Point {
  const { clientX: x, clientY: y } =
    "touches" in event ? (event.touches[0] ?? event.changedTouches[0]!) : (event as MouseEvent);
  return { x, y };
}

/** The live editor area lies over its window, not in it. */
const WINDOW = "[data-window-id], [data-za-active-editor-root]";

/** Whether no other window of the editor covers an element at a point. */
export function isInFront(element: Element, { x, y }: Point): boolean {
  const uppermost = document.elementsFromPoint(x, y).find((found) => found.closest(WINDOW));
  return !uppermost || uppermost.closest(WINDOW) === element.closest(WINDOW);
}

/** Edges count as inside. */
export const isInside = ({ x, y }: Point, { left, top, right, bottom }: Box): boolean =>
  x >= left && x <= right && y >= top && y <= bottom;
