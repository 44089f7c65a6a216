import { isLayer } from "../../items/kinds.ts";
import type { PaintSession } from "../../session/session.ts";

const STEP_WITH_SHIFT = 45;

/** Turns the selection about the middle of its bounds. */
export class RotateTool {
  private rotItems: paper.Item[] = [];
  private rotGroupPivot!: paper.Point;
  /** Where the pointer was at the press: the handle is held wherever it was taken. */
  private startAngle = 0;
  private rotation = 0;

  constructor(private readonly session: PaintSession) {}

  private angleOf(point: paper.Point): number {
    return point.subtract(this.rotGroupPivot).angle;
  }

  onMouseDown(event: paper.ToolEvent, center: paper.Point, items: paper.Item[]): void {
    this.rotGroupPivot = center;
    this.rotItems = items.filter((item) => isLayer(item.parent));
    this.startAngle = this.angleOf(event.point);
    this.rotation = 0;
  }

  onMouseDrag(event: paper.ToolEvent): void {
    const turned = this.angleOf(event.point) - this.startAngle;
    const rotation = event.modifiers.shift ? Math.round(turned / STEP_WITH_SHIFT) * STEP_WITH_SHIFT : turned;
    for (const item of this.rotItems) item.rotate(rotation - this.rotation, this.rotGroupPivot);
    this.rotation = rotation;
  }

  onMouseUp(): void {
    this.rotItems = [];
    if (this.rotation === 0) return;
    // A gradient may run from top to bottom now.
    this.session.setSelectedItems();
    this.session.onUpdateImage();
  }
}
