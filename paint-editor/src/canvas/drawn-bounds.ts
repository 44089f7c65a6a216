import paper from "../paper.ts";

/** How far a stroke can reach at most: its corners may be longer than it is wide. */
function strokeReach(item: paper.Item): number {
  if (item.children) return Math.max(0, ...item.children.map(strokeReach));
  if (!item.strokeColor || !item.strokeWidth) return 0;
  return (item.strokeWidth / 2) * (item.strokeJoin === "miter" ? Math.max(item.miterLimit, Math.SQRT2) : Math.SQRT2);
}

/**
 * The bounds of items together with their strokes. Those of a stroke take long to compute, so it is only done where the
 * stroke may reach beyond everything else.
 */
export function drawnBounds(items: readonly paper.Item[]): paper.Rectangle {
  if (items.length === 0) return new paper.Rectangle(0, 0, 0, 0);
  let all = items.map((item) => item.bounds).reduce((one, other) => one.unite(other));
  for (const item of items) {
    if (!all.contains(item.bounds.expand(2 * strokeReach(item)))) all = all.unite(item.strokeBounds);
  }
  return all;
}
