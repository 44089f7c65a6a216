export interface Point {
  x: number;
  y: number;
}

export interface Size {
  width: number;
  height: number;
}

/** The edges of a rectangle, as elements of the page have them. */
export type Box = Pick<DOMRect, "left" | "top" | "right" | "bottom">;

/** The value, or the bound that it lies beyond. The lower bound wins where there is no room between the two. */
export const clamp = (value: number, least: number, most: number): number => Math.max(least, Math.min(value, most));
