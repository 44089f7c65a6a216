import { markAsGuide } from "../../canvas/guides.ts";
import { guideLayer } from "../../canvas/layers.ts";
import { boardColor } from "../../canvas/theme.ts";
import type { ColorValue } from "../../colors/color-value.ts";
import { toColor } from "../../colors/gradient.ts";
import paper from "../../paper.ts";
import type { Edit } from "../../session/edit-queue.ts";
import type { PaintSession } from "../../session/session.ts";
import { PointerTool } from "../pointer-tool.ts";
import { mergeBrush } from "./merge-brush.ts";
import { mergeEraser } from "./merge-eraser.ts";
import { strokeShape } from "./stroke-shape.ts";

/** Movements below this many pixels of the screen say nothing about the line. */
const MIN_DISTANCE = 3;
/** A turn as sharp as this one is meant, in degrees. Others come from a hand that follows a curve. */
const CORNER_ANGLE = 70;

/** The vector brush, and the eraser. Both leave shapes and not lines: one adds its own to the drawing, the other cuts it out. */
export class BlobTool extends PointerTool {
  /** What the brush paints with; black for none. */
  fillColor: ColorValue = null;
  private cursorPreview: paper.Item | null = null;
  /** What is drawn now, as a line as wide as the brush. */
  private line: paper.Path | null = null;
  /** Indices of the points where the line turns sharply. */
  private corners: number[] = [];

  constructor(
    private readonly isEraser: boolean,
    private readonly session: PaintSession,
  ) {
    super();
  }

  private get brushSize(): number {
    const { brushMode, eraserMode } = this.session.state;
    return (this.isEraser ? eraserMode : brushMode).brushSize;
  }

  private get color(): paper.Color {
    return toColor(this.isEraser ? boardColor : this.fillColor) ?? new paper.Color("black");
  }

  /** Shows how large the brush is. */
  private showCursor(point: paper.Point): void {
    this.cursorPreview?.remove();
    this.cursorPreview = null;
    if (!paper.view.bounds.contains(point)) return;
    const cursor = new paper.Shape.Circle({ center: point, radius: this.brushSize / 2, insert: false });
    cursor.fillColor = this.color;
    if (this.isEraser) {
      cursor.strokeColor = new paper.Color("cornflowerblue");
      cursor.strokeWidth = 1 / paper.view.zoom;
    }
    cursor.data.isHelperItem = true;
    markAsGuide(cursor);
    guideLayer().addChild(cursor);
    this.cursorPreview = cursor;
  }

  override handleMouseMove(event: paper.ToolEvent): void {
    this.showCursor(event.point);
  }

  override handleMouseLeave(): void {
    this.cursorPreview?.remove();
  }

  override handleMouseDown(event: paper.ToolEvent): void {
    this.minDistance = MIN_DISTANCE / paper.view.zoom;
    // A line needs two points to show.
    this.line = new paper.Path({ segments: [event.point, event.point], insert: false });
    this.line.strokeColor = this.color;
    this.line.strokeWidth = this.brushSize;
    this.line.strokeCap = this.line.strokeJoin = "round";
    this.line.data.isHelperItem = true;
    this.corners = [];
    markAsGuide(this.line);
    // The drawing below need not be drawn anew while the line grows.
    guideLayer().addChild(this.line);
    if (!this.isEraser) this.cursorPreview?.remove();
  }

  override handleMouseDrag(event: paper.ToolEvent): void {
    this.extendLine(event.point);
    // The end of the line shows the brush as well.
    if (this.isEraser) this.showCursor(event.point);
  }

  private extendLine(point: paper.Point): void {
    const { line } = this;
    if (!line || line.lastSegment.point.equals(point)) return;
    if (line.length === 0) {
      line.lastSegment.point = point;
      return;
    }
    const { point: last, previous, index } = line.lastSegment;
    const turn = last.subtract(previous.point).getDirectedAngle(point.subtract(last));
    if (Math.abs(turn) > CORNER_ANGLE) this.corners.push(index);
    line.add(point);
    // Quick hands leave few points: the line between them bends as the hand did.
    line.smooth({ type: "catmull-rom", from: Math.max(this.corners.at(-1) ?? 0, index - 2), to: index + 1 });
  }

  override handleMouseUp(event: paper.ToolEvent): void {
    this.minDistance = 0;
    this.extendLine(event.point);
    const { line, corners, session } = this;
    this.line = null;
    if (!line) return;
    const { imageId } = session.host();
    session.edits.add(this.finishStroke(line, corners), () => session.isMounted && session.host().imageId === imageId);
  }

  /** Turns the line into a shape. It is shown until that is there. */
  private *finishStroke(line: paper.Path, corners: number[]): Edit {
    const shape = yield* strokeShape(line, corners);
    shape.fillColor = line.strokeColor;
    const hasChanged = yield* this.isEraser ? mergeEraser(shape) : mergeBrush(shape);
    line.remove();
    // What was selected may have been cut, or passed by.
    if (this.isEraser) this.session.setSelectedItems();
    if (hasChanged) this.session.onUpdateImage(false, "VECTOR");
  }

  override deactivateTool(): void {
    this.session.edits.finish();
    this.line?.remove();
    this.cursorPreview?.remove();
  }
}
