import type { Box, Point } from "#widgets/geometry.ts";

type PointerLike = Pick<MouseEvent, "clientX" | "clientY"> | Pick<TouchEvent, "touches" | "changedTouches">;

/** Where in the window a mouse, touch or pointer event happened. */
export function eventClientPoint(event: PointerLike): Point {
  const { clientX: x, clientY: y } =
    "touches" in event ? (event.touches[0] ?? event.changedTouches[0]!) : (event as MouseEvent);
  return { x, y };
}

/** Edges count as inside. */
export const isInside = ({ x, y }: Point, { left, top, right, bottom }: Box): boolean =>
  x >= left && x <= right && y >= top && y <= bottom;
