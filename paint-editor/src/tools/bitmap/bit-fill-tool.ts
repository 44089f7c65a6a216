import { fillEverywhere, floodFill } from "../../bitmap/flood-fill.ts";
import { canvasFillStyle } from "../../bitmap/masked-fill.ts";
import { colorToBytes, opaqueBounds, pixelAt } from "../../bitmap/pixels.ts";
import { makeCanvas, rasterItem } from "../../canvas/layers.ts";
import { drawingContext } from "../../canvas/raster-context.ts";
import { MIXED } from "../../colors/color-value.ts";
import { buildGradientColor } from "../../colors/gradient.ts";
import paper from "../../paper.ts";
import type { PaintSession } from "../../session/session.ts";

/** The presses of a slow double click, or of a double tap, are no further apart. They count as one. */
const DOUBLE_CLICK_MILLIS = 500;

/** Fills the region under the pointer, with Shift all pixels of its colour. Dragging fills what comes under it. */
export class BitFillTool extends paper.Tool {
  /** What this press has given a gradient, which must not be taken for many regions, or for one with what lies beside it. */
  private filled: CanvasRenderingContext2D[] = [];
  private lastPress = 0;
  /** The middle button moves the paper, and fills nothing. */
  private isScrolling = false;

  constructor(private readonly session: PaintSession) {
    super();
    this.onMouseDown = (event: paper.ToolEvent) => {
      if (event.timeStamp - this.lastPress > DOUBLE_CLICK_MILLIS) this.filled = [];
      this.lastPress = event.timeStamp;
      this.isScrolling = event.event.button === 1;
      if (!this.isScrolling) this.paint(event);
    };
    this.onMouseDrag = (event: paper.ToolEvent) => {
      if (!this.isScrolling) this.paint(event);
    };
  }

  paint({ point, modifiers }: paper.ToolEvent): void {
    const raster = rasterItem();
    const [x, y] = [Math.floor(point.x), Math.floor(point.y)];
    const source = raster.context.getImageData(0, 0, raster.width, raster.height);
    const fill = modifiers.shift ? fillEverywhere : floodFill;
    const { gradientType, primary } = this.session.state.color.fillColor;
    if (gradientType === "SOLID") {
      const color = colorToBytes(primary === null || primary === MIXED ? "rgba(0,0,0,0)" : primary);
      // What has the colour already may lie beside something that begins with it.
      if (pixelAt(x, y, raster.context).every((byte, i) => byte === color[i])) return;
      if (!fill(source, source, x, y, color)) return;
      drawingContext(raster).putImageData(source, 0, 0);
    } else {
      if (this.filled.some((mask) => mask.getImageData(x, y, 1, 1).data[3] !== 0)) return;
      const mask = makeCanvas(raster.width, raster.height).getContext("2d")!;
      const region = mask.createImageData(raster.width, raster.height);
      if (!fill(source, region, x, y, [0, 0, 0, 255])) return;
      mask.putImageData(region, 0, 0);
      this.filled.push(mask);
      this.paintGradient(mask, drawingContext(raster), point);
    }
    this.session.onUpdateImage();
  }

  private paintGradient(mask: CanvasRenderingContext2D, target: CanvasRenderingContext2D, center: paper.Point): void {
    target.globalCompositeOperation = "destination-out";
    target.drawImage(mask.canvas, 0, 0);
    target.globalCompositeOperation = "source-over";
    const bounds = new paper.Rectangle(opaqueBounds(mask) as object as paper.Rectangle);
    const { gradientType, primary, secondary } = this.session.state.color.fillColor;
    const color = buildGradientColor(primary, secondary, gradientType, bounds, center);
    mask.globalCompositeOperation = "source-in";
    mask.fillStyle = canvasFillStyle(color, mask) ?? "rgba(0,0,0,0)";
    mask.fillRect(0, 0, mask.canvas.width, mask.canvas.height);
    target.drawImage(mask.canvas, 0, 0);
  }

  deactivateTool(): void {
    this.filled = [];
  }
}
