import { paintLog } from "../log.ts";

/** Shapes that lie exactly on one another are the hard ones: a hair's breadth to the side they are not. */
const NUDGE = 0.003;
const TOLERANCE = 0.05;

const covers = (one: paper.PathItem, other: paper.PathItem): boolean =>
  one.bounds.expand(TOLERANCE).contains(other.bounds);

/** The library's operations can fail on odd shapes. Tries twice, and returns null when neither result can be right. */
function attempt(
  other: paper.PathItem,
  operate: (other: paper.PathItem) => paper.PathItem,
  isPossible: (result: paper.PathItem) => boolean,
): paper.PathItem | null {
  for (const nudge of [0, NUDGE]) {
    const moved = nudge ? other.clone({ insert: false }) : other;
    if (nudge) moved.translate([nudge, nudge]);
    try {
      const result = operate(moved);
      if (isPossible(result)) return result;
    } catch (error) {
      paintLog.warn(error);
    }
  }
  paintLog.warn("Skipping a merge.");
  return null;
}

/** One shape that covers both, with the style of the first; null when that fails. Neither is changed. */
export const unite = (one: paper.PathItem, other: paper.PathItem): paper.PathItem | null =>
  attempt(
    other,
    (moved) => one.unite(moved, { insert: false }),
    (result) => covers(result, one) && covers(result, other),
  );

/** What the first shape has outside of the second, maybe nothing; null when that fails. Neither is changed. */
export const subtract = (one: paper.PathItem, other: paper.PathItem): paper.PathItem | null =>
  attempt(
    other,
    (moved) => one.subtract(moved, { insert: false }),
    (result) => (result.isEmpty() ? covers(other, one) : covers(one, result)),
  );
