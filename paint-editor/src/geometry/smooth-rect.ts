type Vector = [x: number, y: number];
/** A point of a path with its two handles, as the vector library takes it. */
export type SegmentValues = [point: Vector, handleIn: Vector, handleOut: Vector];

interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** Handles of this length, for a radius of 1, make a curve that is nearly a quarter of a circle. */
const QUARTER_CIRCLE = 0.55228;

/**
 * A rectangle whose corners are one curve each. The higher the smoothing, from 0 to 1, the further they reach along the
 * sides, up to the middle of the shorter ones.
 */
export function smoothRectSegments(box: Box, radius: number, smoothing: number): SegmentValues[] {
  const { left, top, right, bottom } = box;
  const half = Math.min(right - left, bottom - top) / 2;
  if (half <= 0) return [];
  const reach = Math.min(Math.min(radius, half) * (1 + 0.5 * smoothing), half);
  const length = reach * (QUARTER_CIRCLE + 0.15 * smoothing);
  const none: Vector = [0, 0];
  return [
    [[left + reach, top], [-length, 0], none],
    [[right - reach, top], none, [length, 0]],
    [[right, top + reach], [0, -length], none],
    [[right, bottom - reach], none, [0, length]],
    [[right - reach, bottom], [length, 0], none],
    [[left + reach, bottom], none, [-length, 0]],
    [[left, bottom - reach], [0, length], none],
    [[left, top + reach], none, [0, -length]],
  ];
}
