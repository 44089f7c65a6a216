import { drawnItems } from "../canvas/drawing-record.ts";
import paper from "../paper.ts";
import { hasOutline, isCompoundPath, isGroup, isPointText } from "./kinds.ts";

/** What the fill tool colours at a point. */
export interface FillTarget {
  item: paper.PathItem | paper.PointText;
  part: "fillColor" | "strokeColor";
  /** The hole in the item that the point lies in. */
  hole?: paper.Path;
}

/** Ends of a line that are no further apart enclose an area, in canvas units. */
const MAX_GAP = 8;

const hasArea = (path: paper.PathItem): boolean =>
  !!path.fillColor ||
  !(path instanceof paper.Path) ||
  path.closed ||
  (path.segments.length > 2 && path.firstSegment.point.getDistance(path.lastSegment.point) < MAX_GAP);

/** The ring closest around a point that the path leaves out. */
function holeAt(path: paper.CompoundPath, point: paper.Point): paper.Path | undefined {
  const rings = (path.children as paper.Path[]).filter((ring) => ring.contains(point));
  return rings.sort((one, other) => Math.abs(one.area) - Math.abs(other.area))[0];
}

function targetIn(item: paper.Item, point: paper.Point, tolerance: number, known?: FillTarget): FillTarget | null {
  if (!item.visible || item.clipMask || item.data?.noHover) return null;
  if (isGroup(item)) return firstTarget(item.children, point, tolerance, known);
  if (isPointText(item)) return item.contains(point) ? { item, part: "fillColor" } : null;
  if (!(item instanceof paper.PathItem)) return null;
  const reach = item.strokeWidth / 2 + tolerance;
  if (!item.bounds.expand(2 * reach).contains(point)) return null;
  // An outline that is shown without its colour can still be left alone.
  const isKnown = known?.item === item && known.part === "strokeColor";
  if ((hasOutline(item) || isKnown) && item.getNearestPoint(point).getDistance(point) <= reach)
    return { item, part: "strokeColor" };
  if (!hasArea(item)) return null;
  if (item.contains(point)) return { item, part: "fillColor" };
  const hole = isCompoundPath(item) ? holeAt(item, point) : undefined;
  return hole ? { item, part: "fillColor", hole } : null;
}

function firstTarget(
  items: readonly paper.Item[],
  point: paper.Point,
  tolerance: number,
  known?: FillTarget,
): FillTarget | null {
  for (let i = items.length - 1; i >= 0; i--) {
    const target = targetIn(items[i]!, point, tolerance, known);
    if (target) return target;
  }
  return null;
}

/** The topmost area or outline at a point. `known` is the one that was found before. */
export const findFillTarget = (point: paper.Point, tolerance: number, known?: FillTarget): FillTarget | null =>
  firstTarget(drawnItems(), point, tolerance, known);
