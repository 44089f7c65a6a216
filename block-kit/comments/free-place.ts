import * as Blockly from "blockly/core";

const { Coordinate, Rect } = Blockly.utils;

/** From the code to what stands beside it. */
export const DISTANCE = 40;
/** Between two comments below one another. */
const GAP = 16;

type Box = Blockly.utils.Rect;

/**
 * How far a comment, or what was pushed out of a script, has to go until it covers nothing: beside code, to the right or
 * with `side` -1 to the left, and below other comments, so that the notes on one script form a column.
 */
export function wayToFreePlace(
  { top, bottom, left, right }: Box,
  code: readonly Box[],
  comments: readonly Box[],
  side: 1 | -1,
): Blockly.utils.Coordinate {
  const way = new Coordinate(0, 0);
  for (;;) {
    const now = new Rect(top + way.y, bottom + way.y, left + way.x, right + way.x);
    const covers = (other: Box) => now.intersects(other);
    const covered = code.filter(covers);
    const above = comments.filter(covers);
    if (covered.length) {
      way.x =
        side > 0
          ? Math.max(...covered.map((box) => box.right)) + DISTANCE - left
          : Math.min(...covered.map((box) => box.left)) - DISTANCE - right;
    } else if (above.length) way.y = Math.max(...above.map((box) => box.bottom)) + GAP - top;
    else return way;
  }
}
