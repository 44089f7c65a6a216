import { drawnItems } from "../canvas/drawing-record.ts";
import paper from "../paper.ts";
import { hasOutline, isCompoundPath, isGroup, isPointText } from "./kinds.ts";

/** What the fill tool colours at a point. */
export interface FillTarget {
  item: paper.PathItem | paper.PointText;
  part: "fillColor" | "strokeColor";
  /** The item, or that of its lines that is meant. */
  line: paper.Item;
  /** The hole in the item that the point lies in. */
  hole?: paper.Path;
}

/** Ends of a line that are no further apart enclose an area, in canvas units. */
const MAX_GAP = 8;

const isClosed = ({ closed, segments, firstSegment, lastSegment }: paper.Path): boolean =>
  closed || (segments.length > 2 && firstSegment.point.getDistance(lastSegment.point) < MAX_GAP);

/** The lines of a path that go around a point, the closest first. */
const ringsAround = (path: paper.PathItem, point: paper.Point): paper.Path[] =>
  ((isCompoundPath(path) ? path.children : [path]) as paper.Path[])
    .filter((ring) => ring.contains(point))
    .sort((one, other) => Math.abs(one.area) - Math.abs(other.area));

function targetIn(item: paper.Item, point: paper.Point, tolerance: number, known?: FillTarget): FillTarget | null {
  if (!item.visible || item.clipMask || item.data?.noHover) return null;
  if (isGroup(item)) {
    const clip = item.children.find(({ clipMask }) => clipMask);
    return clip && !clip.contains(point) ? null : firstTarget(item.children, point, tolerance, known);
  }
  if (isPointText(item)) return item.contains(point) ? { item, part: "fillColor", line: item } : null;
  if (!(item instanceof paper.PathItem)) return null;
  const reach = item.strokeWidth / 2 + tolerance;
  if (!item.bounds.expand(2 * reach).contains(point)) return null;
  // An outline that is shown without its colour can still be left alone.
  const isKnown = known?.item === item && known.part === "strokeColor";
  const nearest = hasOutline(item) || isKnown ? item.getNearestLocation(point) : null;
  if (nearest && nearest.point.getDistance(point) <= reach) return { item, part: "strokeColor", line: nearest.path };
  const rings = ringsAround(item, point);
  if (rings.length === 0 || !(item.fillColor || rings.some(isClosed))) return null;
  // In a hole the point is within a ring, and the path leaves it out.
  const hole = item.contains(point) ? undefined : rings[0]!;
  // What fills a hole leaves out what lies in there.
  if (hole && item.data?.origItem) return null;
  return { item, part: "fillColor", line: rings[0]!, ...(hole && { hole }) };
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
