import type { SnapTo } from "./options.ts";
import type { Box, Surroundings } from "./snap-move.ts";

export type Axis = "x" | "y";

/** A line for the dragged edge, or a length for the selection, which `beside` says where to draw. */
export type ScaleTarget = { kind: "line"; at: number } | { kind: "length"; from: number; to: number; beside: number };

/** The drag, as far as it concerns one axis. */
export interface Pull {
  /** Where the dragged edge would be if it followed the pointer alone. */
  edge: number;
  pivot: number;
  /** The pivot is in the middle, and both edges are pulled. */
  isCentered: boolean;
}

export interface ScaleSnap {
  target: ScaleTarget;
  /** What the selection measures then. */
  length: number;
}

/** A side that is shorter could not be seen, nor taken hold of again. */
const MIN_LENGTH = 1e-7;

const spanOf = (box: Box, axis: Axis): [from: number, to: number] =>
  axis === "x" ? [box.left, box.right] : [box.top, box.bottom];

export function scaleTargets({ page, objects }: Surroundings<unknown>, to: SnapTo, axis: Axis): ScaleTarget[] {
  const targets: ScaleTarget[] = [];
  const addMidline = (box: Box) => {
    const [from, end] = spanOf(box, axis);
    targets.push({ kind: "line", at: (from + end) / 2 });
  };
  const addEdges = (box: Box, beside: number) => {
    const [from, end] = spanOf(box, axis);
    targets.push({ kind: "line", at: from }, { kind: "line", at: end }, { kind: "length", from, to: end, beside });
  };
  if (to.pageAxes) addMidline(page);
  if (to.pageEdges) addEdges(page, axis === "x" ? (page.top + page.bottom) / 2 : (page.left + page.right) / 2);
  if (to.objectEdges) for (const { bounds } of objects) addEdges(bounds, axis === "x" ? bounds.bottom : bounds.left);
  if (to.objectMidlines) for (const { bounds } of objects) addMidline(bounds);
  return targets;
}

/** Finds what a side snaps to. The same length as that of something else wins over a nearer line. */
export function snapScale(
  { edge, pivot, isCentered }: Pull,
  targets: readonly ScaleTarget[],
  tolerance: number,
): ScaleSnap | null {
  const sides = isCentered ? 2 : 1;
  const way = edge < pivot ? -1 : 1;
  const pulled = Math.abs(edge - pivot) * sides;
  let best: ScaleSnap | null = null;
  let bestDistance = Infinity;
  for (const target of targets) {
    const isLine = target.kind === "line";
    const length = isLine ? (target.at - pivot) * way * sides : Math.abs(target.to - target.from);
    const distance = Math.abs(isLine ? target.at - edge : length - pulled);
    // A line through the pivot, or behind it, would make the selection vanish.
    if (distance >= tolerance || length < MIN_LENGTH) continue;
    if (best && isLine !== (best.target.kind === "line") ? isLine : distance >= bestDistance) continue;
    best = { target, length };
    bestDistance = distance;
  }
  return best;
}
