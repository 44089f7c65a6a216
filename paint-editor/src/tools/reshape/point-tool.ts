import { dragLimitBounds } from "../../canvas/view.ts";
import { clampPoint, snapToAngle } from "../../geometry/constrain.ts";
import { removeSegment } from "../../items/remove-segment.ts";
import { deselectEverything, selectedSegments } from "../../items/selection.ts";
import type { PaintSession } from "../../session/session.ts";

/** A press on a point, or on an outline. */
export interface PointPress {
  event: paper.ToolEvent;
  hit: paper.HitResult;
  doubleClicked: boolean;
  multiselect: boolean;
}

/** Selects and moves the points of paths, adds new ones and removes others. */
export class PointTool {
  /** What a press does if no drag follows. */
  private onClick: (() => void) | null = null;
  private lastPoint: paper.Point | null = null;
  /** Where the points were at the press. */
  private starts = new Map<paper.Segment, paper.Point>();
  private hasChanged = false;

  constructor(private readonly session: PaintSession) {}

  private selectOnly(segment: paper.Segment): void {
    deselectEverything(this.session.clearSelectedItems);
    segment.selected = true;
  }

  onMouseDown({ hit, doubleClicked, multiselect }: PointPress): void {
    const { segment } = hit;
    // A drag moves all that is selected, so only a click changes the selection.
    if (segment.selected) {
      this.onClick = multiselect ? () => void (segment.selected = false) : () => this.selectOnly(segment);
    } else if (multiselect) segment.selected = true;
    else this.selectOnly(segment);
    if (doubleClicked) {
      this.onClick = () => {
        removeSegment(segment);
        this.hasChanged = true;
      };
    }
  }

  /** Puts a point onto the outline where it is pressed. */
  addPoint(press: PointPress): void {
    const { path, offset } = press.hit.location;
    const segment = path.divideAt(offset)!;
    if (!segment.hasHandles()) segment.smooth();
    if (!press.multiselect) deselectEverything(this.session.clearSelectedItems);
    segment.selected = true;
    this.hasChanged = true;
  }

  onMouseDrag(event: paper.ToolEvent): void {
    this.onClick = null;
    const point = clampPoint(event.point, dragLimitBounds(false));
    const step = point.subtract(this.lastPoint ?? event.lastPoint);
    this.lastPoint = point;
    const way = snapToAngle(point.subtract(event.downPoint));
    for (const segment of selectedSegments()) {
      const start = this.starts.get(segment) ?? segment.point.clone();
      this.starts.set(segment, start);
      segment.point = event.modifiers.shift ? start.add(way) : segment.point.add(step);
    }
    this.hasChanged = true;
  }

  onMouseUp(): void {
    this.onClick?.();
    const { hasChanged } = this;
    this.onClick = this.lastPoint = null;
    this.starts.clear();
    this.hasChanged = false;
    this.session.setSelectedItems();
    if (hasChanged) this.session.onUpdateImage();
  }
}
