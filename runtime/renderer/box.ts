import type { View } from "./gl/batch.ts";

/** A part of the stage, in stage units. */
export interface Box {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

export const viewOf = ({ left, right, top, bottom }: Box): View => [
  2 / (right - left),
  2 / (top - bottom),
  -(right + left) / (right - left),
  -(top + bottom) / (top - bottom),
];

/** For surfaces, whose first row is the top of the picture. */
export const flippedViewOf = (box: Box): View => viewOf({ ...box, top: box.bottom, bottom: box.top });

/** Null when the boxes have no area in common. */
export function intersect(a: Box, b: Box): Box | null {
  const left = Math.max(a.left, b.left);
  const right = Math.min(a.right, b.right);
  const top = Math.min(a.top, b.top);
  const bottom = Math.max(a.bottom, b.bottom);
  return left < right && bottom < top ? { left, right, top, bottom } : null;
}
