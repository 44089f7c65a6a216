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

/** After how many frames two edges meet that are so far apart; endless if they part. */
function untilMet(ahead: number, behind: number, speed: number): number {
  if (ahead <= 0 && behind <= 0) return 0;
  const frames = (ahead > 0 ? ahead : -behind) / speed;
  return frames > 0 ? frames : Number.POSITIVE_INFINITY;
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

  /** After how many frames the view gets to a box, if it goes on like that. */
  framesUntil(box: Box): number {
    const { view, way } = this;
    if (!view) return 0;
    if (!way) return Math.max(0, distanceBetween(view, box)) / SPEED;
    const x = untilMet(box.left - view.right, view.left - box.right, way.x);
    return Math.max(x, untilMet(box.top - view.bottom, view.top - box.bottom, way.y));
  }
}
