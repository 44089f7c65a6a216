import { type Box, clamp, type Point } from "#widgets/geometry.ts";
import { isInside } from "./client-point.ts";

/** From top to bottom, each row from where reading starts. */
export function inReadingOrder<B extends Box>(boxes: readonly B[], isRtl: boolean): B[] {
  return boxes.toSorted((a, b) => a.top - b.top || (isRtl ? b.left - a.left : a.left - b.left));
}

/**
 * The box under a point, or null. Boxes at the rim reach as far as the list does, and the last one to the end of its
 * row. Without boxes the only place is the first.
 */
export function indexAtPoint(point: Point, list: Box, boxes: readonly Box[], isRtl: boolean): number | null {
  if (!isInside(point, list)) return null;
  if (boxes.length === 0) return 0;
  const rim = {
    left: Math.min(...boxes.map((box) => box.left)),
    top: Math.min(...boxes.map((box) => box.top)),
    right: Math.max(...boxes.map((box) => box.right)),
    bottom: Math.max(...boxes.map((box) => box.bottom)),
  };
  const index = boxes.findIndex(({ left, top, right, bottom }, i) => {
    const isLast = i === boxes.length - 1;
    return isInside(point, {
      left: left === rim.left || (isLast && isRtl) ? Number.NEGATIVE_INFINITY : left,
      top: top === rim.top ? Number.NEGATIVE_INFINITY : top,
      right: right === rim.right || (isLast && !isRtl) ? Number.POSITIVE_INFINITY : right,
      bottom: bottom === rim.bottom ? Number.POSITIVE_INFINITY : bottom,
    });
  });
  return index === -1 ? null : index;
}

/** The list with one entry taken out and put back at another place. */
export function moveListItem<T>(list: readonly T[], from: number, to: number): T[] {
  const order = list.slice();
  order.splice(clamp(to, 0, list.length - 1), 0, ...order.splice(from, 1));
  return order;
}

/** For each item of an order its place in it. */
export function placesOf(ordering: readonly number[]): number[] {
  const places: number[] = [];
  for (const [place, index] of ordering.entries()) places[index] = place;
  return places;
}
