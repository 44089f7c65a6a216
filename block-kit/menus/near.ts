export interface Point {
  x: number;
  y: number;
}

/** Whether a hand that meant to hold still could have moved from one point to the other, in pixels. */
export const near = (one: Point, other: Point): boolean => Math.hypot(one.x - other.x, one.y - other.y) < 5;
