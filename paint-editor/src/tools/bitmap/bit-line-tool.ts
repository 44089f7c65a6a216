/*
 * A press lays an empty sheet over the costume, a drag redraws the whole line on that sheet from
 * the press point to the pointer, and the release drops the sheet and draws the line once into the
 * costume's own raster. Until then the costume's pixels are untouched, so leaving the tool halfway
 * discards the line.
 */
import { boundsOfLine, drawStamp, forEachLinePixel } from "../../bitmap/brush-stamp.ts";
import { maskedFillContext } from "../../bitmap/masked-fill.ts";
import { rasterItem } from "../../canvas/layers.ts";
import { drawingContext } from "../../canvas/raster-context.ts";
import { StampTool } from "./stamp-tool.ts";

/** Draws a straight line from the press to the release. */
export class BitLineTool extends StampTool {
  /** Shows the line until the release. */
  private sheet: paper.Raster | null = null;

  protected override get brush() {
    const { bitBrushSize, color } = this.session.state;
    return { size: bitBrushSize, color: color.fillColor.primary };
  }

  override handleMouseDown({ point }: paper.ToolEvent): void {
    this.hideCursor();
    this.sheet = this.showSheet();
    this.drawLine(this.sheet, point, point);
  }

  override handleMouseDrag({ downPoint, point }: paper.ToolEvent): void {
    const { width, height } = this.sheet!;
    // Without this wipe the lines of earlier drag events would stay and fan out from the press
    // point.
    drawingContext(this.sheet!).clearRect(0, 0, width, height);
    this.drawLine(this.sheet!, downPoint, point);
  }

  override handleMouseUp(event: paper.ToolEvent): void {
    this.removeSheet();
    this.drawLine(rasterItem(), event.downPoint, event.point);
    this.session.onUpdateImage();
    // The press hid the mark under the pointer, and this shows it again.
    this.handleMouseMove(event);
  }

  private drawLine(raster: paper.Raster, from: paper.Point, to: paper.Point): void {
    const { color, size, stamp } = this.mark;
    if (color === null) return;
    const { context, unmask } = maskedFillContext(drawingContext(raster), color, boundsOfLine(from, to, size));
    forEachLinePixel(from, to, (x, y) => drawStamp(context, stamp, x, y));
    unmask();
  }

  private removeSheet(): void {
    this.sheet?.remove();
    this.sheet = null;
  }

  override deactivateTool(): void {
    super.deactivateTool();
    this.removeSheet();
  }
}
