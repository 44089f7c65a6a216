import { unite } from "../../items/boolean.ts";
import paper from "../../paper.ts";

/** How far the shape may lie beside what the hand has drawn, in pixels of the screen. */
const TOLERANCE = 0.7;
/** So many curves at a time take a few milliseconds. */
const CURVES_AT_ONCE = 4;

/**
 * The shape that a round brush leaves when it follows a line. Between its corners, given by their indices, the line is
 * taken as smooth. It is computed in short steps.
 */
export function* strokeShape(line: paper.Path, corners: readonly number[]): Generator<void, paper.PathItem> {
  const points = line.segments.map(({ point }) => point);
  const ends = [0, ...corners, points.length - 1];
  let parts: paper.PathItem[] = [];
  for (let i = 1; i < ends.length; i++) {
    const path = new paper.Path({ segments: points.slice(ends[i - 1], ends[i]! + 1), insert: false });
    if (path.length > 0) path.simplify((TOLERANCE / paper.view.zoom) ** 2);
    yield;
    for (let at = 0; at === 0 || at < path.segments.length - 1; at += CURVES_AT_ONCE) {
      const part = new paper.Path({ segments: path.segments.slice(at, at + CURVES_AT_ONCE + 1), insert: false });
      parts.push(part.outline({ width: line.strokeWidth, cap: "round", join: "round", insert: false }));
      yield;
    }
  }
  // Neighbours first: what they have become is hardly larger than they were.
  while (parts.length > 1) {
    const united: paper.PathItem[] = [];
    for (let i = 0; i < parts.length; i += 2) {
      const [one, other] = [parts[i]!, parts[i + 1]];
      united.push(other ? (unite(one, other) ?? new paper.CompoundPath({ children: [one, other] })) : one);
      yield;
    }
    parts = united;
  }
  return parts[0]!;
}
