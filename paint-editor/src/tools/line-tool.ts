/*
 * Builds one line per gesture in a path whose last point is the moving one. A press makes it from
 * two equal points, or from a copy of an open path whose end is near. Drags move the last point
 * and keep in hit the end it snaps to, and the release goes by that hit to join, place or drop the
 * path. Until then the path is in the guide layer, so cancel only has to remove it and show the
 * extended line again.
 */
import { guideLayer, paintingLayer } from "../canvas/layers.ts";
import { applyStyleToItem } from "../colors/apply-style.ts";
import { pointsWithinTolerance, snapToAngle } from "../geometry/constrain.ts";
import { clearHitMarker, showHitMarker } from "../items/highlights.ts";
import { findOpenPathEnd, type OpenEnd } from "../items/open-ends.ts";
import paper from "../paper.ts";
import type { PaintSession } from "../session/session.ts";
import { PointerTool } from "./pointer-tool.ts";
import { prepareLineColors } from "./prepare-colors.ts";

const SNAP_TOLERANCE = 6;
/** With Shift a line only ends on another one that lies in its direction. */
const MAX_DEVIATION = 0.01;

/** Draws straight lines. They go on from the ends of others, join them and close. */
export class LineTool extends PointerTool {
  /** What is drawn now: its last point follows the pointer. */
  private path: paper.Path | null = null;
  /** The line that is extended. It is hidden meanwhile, and a copy of it is what is drawn. */
  private extended: paper.Path | null = null;
  /** Where the moving end would join. */
  private hit: OpenEnd | null = null;

  constructor(private readonly session: PaintSession) {
    super();
  }

  private snapTo(hit: OpenEnd | null): void {
    this.hit = hit;
    showHitMarker(hit?.segment.point);
  }

  private style(path: paper.Path): void {
    const { strokeColor, strokeWidth } = this.session.state.color;
    applyStyleToItem(path, { fillColor: null, strokeColor, strokeWidth });
  }

  override handleMouseMove(event: paper.ToolEvent): void {
    this.snapTo(findOpenPathEnd(event.point, SNAP_TOLERANCE));
  }

  override handleMouseLeave(): void {
    this.snapTo(null);
  }

  override handleMouseDown(event: paper.ToolEvent): void {
    prepareLineColors(this.session);
    const start = findOpenPathEnd(event.point, SNAP_TOLERANCE);
    // Hovering may have left a hit. If it stayed, a click without a drag would be taken for a join
    // on release.
    this.snapTo(null);
    this.extended = start?.path ?? null;
    if (start) {
      this.path = start.path.clone({ insert: false });
      // The pressed end has to come last, since drags and joins work on the last segment.
      if (start.isFirst) this.path.reverse();
      this.path.lastSegment.handleOut = new paper.Point(0, 0);
      this.path.add(start.segment.point);
      start.path.visible = false;
    } else {
      this.path = new paper.Path({ segments: [event.point, event.point], strokeCap: "round", insert: false });
    }
    this.style(this.path);
    guideLayer().addChild(this.path);
  }

  override handleMouseDrag(event: paper.ToolEvent): void {
    const { path } = this;
    if (!path) return;
    const { shift } = event.modifiers;
    const previous = path.lastSegment.previous.point;
    const point = shift ? previous.add(snapToAngle(event.point.subtract(previous))) : event.point;
    let hit = this.endNear(path, point);
    if (hit && shift) {
      // Unit vectors are compared, so length does not count. From (0, 0) with the point at (80,
      // 0), an end at (84, 0) gives 0 and holds; one at (80, 2) gives about 0.025 and is dropped.
      const directions = [hit.segment.point, point].map((end) => end.subtract(previous).normalize());
      if (directions[0]!.getDistance(directions[1]!) >= MAX_DEVIATION) hit = null;
    }
    this.snapTo(hit);
    path.lastSegment.point = hit?.segment.point ?? point;
    this.style(path);
  }

  private endNear(path: paper.Path, point: paper.Point): OpenEnd | null {
    const { firstSegment } = path;
    // Closing removes the moving point, so four segments leave a triangle, while three would leave
    // only two corners.
    if (path.segments.length > 3 && pointsWithinTolerance(firstSegment.point, point, SNAP_TOLERANCE)) {
      return { path, segment: firstSegment, isFirst: true };
    }
    return findOpenPathEnd(point, SNAP_TOLERANCE);
  }

  override handleMouseUp(): void {
    const { path, hit, extended } = this;
    if (!path) return;
    const { lastSegment } = path;
    // A click, or a drag that came back, draws nothing.
    if (!hit && pointsWithinTolerance(lastSegment.point, lastSegment.previous.point, SNAP_TOLERANCE)) {
      this.cancel();
      return;
    }
    if (hit) this.join(path, hit);
    // The old line must still be in place here, as the new one goes right above it. It is removed
    // only afterwards.
    if (extended) path.insertAbove(extended);
    else paintingLayer().addChild(path);
    this.style(path);
    extended?.remove();
    [this.path, this.extended] = [null, null];
    this.snapTo(null);
    this.session.onUpdateImage();
  }

  private join(path: paper.Path, { path: other, isFirst }: OpenEnd): void {
    // The point it snapped to stands here already. Two points joined to another path's three thus
    // give 2 - 1 + 3 = 4.
    path.lastSegment.remove();
    if (other === path) {
      path.firstSegment.handleIn = new paper.Point(0, 0);
      path.closed = true;
      return;
    }
    // The other path is added from its first point on, so that must be the end that was hit.
    if (!isFirst) other.reverse();
    other.firstSegment.handleIn = new paper.Point(0, 0);
    path.addSegments(other.segments);
    other.remove();
  }

  /** Everything is as it was before the press. */
  private cancel(): void {
    this.path?.remove();
    if (this.extended) this.extended.visible = true;
    [this.path, this.extended] = [null, null];
    this.snapTo(null);
  }

  override deactivateTool(): void {
    this.cancel();
    clearHitMarker();
  }
}
