import { removeItem } from "./remove-item.ts";

/** Of the curve that takes the place of two: handles of this share of its length keep it near them. */
const HANDLE_SHARE = 0.3902628565;

/** Takes a point out of its path. The curves on both sides become one that goes on in their directions. */
export function removeSegment(segment: paper.Segment): void {
  const { path, previous, next } = segment;
  segment.remove();
  // One point alone shows nothing.
  if (path.segments.length < 2) {
    removeItem(path);
    return;
  }
  const length = previous && next ? previous.curve.length : 0;
  if (previous) previous.handleOut = previous.handleOut.normalize(length * HANDLE_SHARE);
  if (next) next.handleIn = next.handleIn.normalize(length * HANDLE_SHARE);
}
