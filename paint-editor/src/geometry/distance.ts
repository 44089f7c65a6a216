interface Point {
  x: number;
  y: number;
}
interface Sides {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** How far a point lies outside a rectangle; 0 within it. */
export const distanceToRectangle = ({ x, y }: Point, { left, top, right, bottom }: Sides): number =>
  Math.hypot(Math.max(left - x, 0, x - right), Math.max(top - y, 0, y - bottom));
