import { isGroup } from "../items/kinds.ts";
import paper from "../paper.ts";

/** How far a stroke can reach at most: its corners may be longer than it is wide. */
export function strokeReach(item: paper.Item): number {
  if (isGroup(item)) return Math.max(0, ...item.children.map(strokeReach));
  if (!item.strokeColor || !item.strokeWidth) return 0;
  return (item.strokeWidth / 2) * (item.strokeJoin === "miter" ? Math.max(item.miterLimit, Math.SQRT2) : Math.SQRT2);
}

export interface ItemSize {
  /** Without strokes; null when nothing of it is seen. */
  bounds: paper.Rectangle | null;
  strokeReach: number;
}

/**
 * The bounds of items together with their strokes. Those of a stroke take long to compute, so `strokeBoundsOf` is only
 * asked where the stroke may reach beyond everything else.
 */
export function drawnBounds(
  items: readonly ItemSize[],
  strokeBoundsOf: (index: number) => paper.Rectangle,
): paper.Rectangle {
  const seen = items.flatMap(({ bounds }) => bounds ?? []);
  if (seen.length === 0) return new paper.Rectangle(0, 0, 0, 0);
  let all = seen.reduce((one, other) => one.unite(other));
  for (const [i, { bounds, strokeReach }] of items.entries()) {
    if (bounds && !all.contains(bounds.expand(2 * strokeReach))) all = all.unite(strokeBoundsOf(i));
  }
  return all;
}
