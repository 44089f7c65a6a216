/** A part of the surface, in workspace units. */
export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** Guessed speed of a view that has just begun to move, in workspace units for each frame. */
const SPEED = 60;

export const touches = (one: Box, other: Box): boolean =>
  one.left <= other.right && one.right >= other.left && one.top <= other.bottom && one.bottom >= other.top;

export function distanceBetween(one: Box, other: Box): number {
  const x = Math.max(0, one.left - other.right, other.left - one.right);
  return Math.max(x, one.top - other.bottom, other.top - one.bottom);
}

type Span = readonly [from: number, to: number];

/** From which frame to which one a span overlaps another one while it moves. */
function overlap([from, to]: Span, [low, high]: Span, speed: number): Span {
  if (!speed) return low <= to && high >= from ? [0, Number.POSITIVE_INFINITY] : [1, 0];
  const [one, other] = [(low - to) / speed, (high - from) / speed];
  return [Math.max(0, Math.min(one, other)), Math.max(one, other)];
}

/** Tells what a moving view gets to, and when. */
export class Approach {
  private view: Box | null = null;
  /** How far it went in the last frame in which it moved. */
  private way: { x: number; y: number } | null = null;

  /** To be called in each frame. Between two turns of the wheel there may be some in which nothing moves. */
  follow(view: Box, isMoving: boolean): void {
    const before = this.view ?? view;
    this.view = view;
    const way = { x: view.left - before.left, y: view.top - before.top };
    if (!isMoving) this.way = null;
    else if (way.x || way.y) this.way = way;
  }

  /** After how many frames the view gets to a box, if it goes on like that; endless if it passes by. */
  framesUntil(box: Box): number {
    const { view, way } = this;
    if (!view) return 0;
    if (!way) return Math.max(0, distanceBetween(view, box)) / SPEED;
    const x = overlap([view.left, view.right], [box.left, box.right], way.x);
    const y = overlap([view.top, view.bottom], [box.top, box.bottom], way.y);
    const begin = Math.max(x[0], y[0]);
    return begin <= Math.min(x[1], y[1]) ? begin : Number.POSITIVE_INFINITY;
  }
}
