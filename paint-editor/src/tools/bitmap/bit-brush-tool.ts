import { boundsOfLine, drawStamp, forEachLinePixel } from "../../bitmap/brush-stamp.ts";
import { needsMaskedFill } from "../../bitmap/masked-fill.ts";
import { makeCanvas, rasterItem } from "../../canvas/layers.ts";
import { drawingContext } from "../../canvas/raster-context.ts";
import type { PaintSession } from "../../session/session.ts";
import { StampTool } from "./stamp-tool.ts";

/** The brush and the eraser of bitmap costumes. The eraser changes the costume at once, the brush at the end of a stroke. */
export class BitBrushTool extends StampTool {
  private lastPoint: paper.Point | null = null;
  /** Holds the stroke until it ends. */
  private sheet: paper.Raster | null = null;
  /** Where the stroke has been, for a colour that must not add up where the stroke crosses itself. */
  private mask: CanvasRenderingContext2D | null = null;

  constructor(
    private readonly isEraser: boolean,
    session: PaintSession,
  ) {
    super(session);
  }

  protected override get brush() {
    const { bitBrushSize, bitEraserSize, color } = this.session.state;
    if (this.isEraser) return { size: bitEraserSize, color: null, isErasing: true };
    return { size: bitBrushSize, color: color.fillColor.primary };
  }

  override handleMouseDown({ point }: paper.ToolEvent): void {
    this.hideCursor();
    if (!this.isEraser) this.sheet = this.showSheet();
    this.mask = needsMaskedFill(this.brush.color) ? makeCanvas().getContext("2d")! : null;
    this.drawNextLine(point, point);
  }

  override handleMouseDrag({ point }: paper.ToolEvent): void {
    this.drawNextLine(this.lastPoint!, point);
  }

  override handleMouseUp(event: paper.ToolEvent): void {
    this.drawNextLine(this.lastPoint!, event.point);
    if (this.sheet) drawingContext(rasterItem()).drawImage(this.sheet.canvas, 0, 0);
    this.endStroke();
    this.session.onUpdateImage();
    this.handleMouseMove(event);
  }

  private drawNextLine(from: paper.Point, to: paper.Point): void {
    this.lastPoint = to;
    const { color, stamp } = this.mark;
    // Without a colour the brush leaves nothing.
    if (!this.isEraser && color === null) return;
    const context = drawingContext(this.sheet ?? rasterItem());
    if (this.mask) {
      const { mask } = this;
      forEachLinePixel(from, to, (x, y) => drawStamp(mask, stamp, x, y));
      this.colorMask(context, mask.canvas, from, to);
      return;
    }
    context.globalCompositeOperation = this.isEraser ? "destination-out" : "source-over";
    forEachLinePixel(from, to, (x, y) => drawStamp(context, stamp, x, y));
    context.globalCompositeOperation = "source-over";
  }

  /** Paints the part of the stroke that has changed anew, with one opacity everywhere. */
  private colorMask(
    context: CanvasRenderingContext2D,
    mask: HTMLCanvasElement,
    from: paper.Point,
    to: paper.Point,
  ): void {
    const { size, color } = this.mark;
    const { x, y, width, height } = boundsOfLine(from, to, size);
    context.save();
    context.beginPath();
    context.rect(x, y, width, height);
    context.clip();
    context.clearRect(x, y, width, height);
    context.drawImage(mask, 0, 0);
    context.globalCompositeOperation = "source-in";
    context.fillStyle = color!;
    context.fillRect(x, y, width, height);
    context.restore();
  }

  private endStroke(): void {
    this.sheet?.remove();
    this.sheet = this.mask = this.lastPoint = null;
  }

  override deactivateTool(): void {
    super.deactivateTool();
    this.endStroke();
    // Another tool can be chosen in the middle of a stroke. What the eraser has taken is gone from the costume already.
    if (this.isEraser && this.active) this.session.onUpdateImage(false, "BITMAP");
  }
}
