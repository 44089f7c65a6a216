import { drawnItems } from "../canvas/drawing-record.ts";
import { pointsWithinTolerance } from "../geometry/constrain.ts";
import paper from "../paper.ts";

/** The end of an open line. */
export interface OpenEnd {
  path: paper.Path;
  segment: paper.Segment;
  isFirst: boolean;
}

/** The end of the topmost line that lies near a point, in pixels of the screen. */
export function findOpenPathEnd(point: paper.Point, tolerance: number): OpenEnd | null {
  for (const path of drawnItems().reverse()) {
    if (!(path instanceof paper.Path) || path.closed || !path.visible || path.segments.length === 0) continue;
    for (const segment of [path.firstSegment, path.lastSegment]) {
      if (pointsWithinTolerance(segment.point, point, tolerance)) {
        return { path, segment, isFirst: segment === path.firstSegment };
      }
    }
  }
  return null;
}
