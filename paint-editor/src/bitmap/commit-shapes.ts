import { makeCanvas } from "../canvas/layers.ts";
import paper from "../paper.ts";
import { canvasFillStyle } from "./masked-fill.ts";

/** Adds a shape to the path of a context, turned and moved as the shape is. */
type Trace = (context: CanvasRenderingContext2D, width: number, height: number) => void;

const traceRectangle: Trace = (context, width, height) => context.rect(-width / 2, -height / 2, width, height);
const traceEllipse: Trace = (context, width, height) => context.ellipse(0, 0, width / 2, height / 2, 0, 0, 2 * Math.PI);

/** What a shape is drawn on shows one pixel more on each side, so that its rim can be told there too. */
const MARGIN = 1;

/** Bitmap costumes have no soft edges, so that a flood fill reaches up to a line. `onlyRim` leaves a line of one pixel. */
function sharpen(context: CanvasRenderingContext2D, onlyRim: boolean): void {
  const image = context.getImageData(0, 0, context.canvas.width, context.canvas.height);
  const { data, width } = image;
  for (let i = 3; i < data.length; i += 4) data[i] = data[i]! < 128 ? 0 : 255;
  if (onlyRim) {
    const solid = data.slice();
    const neighbours = [-4, 4, -4 * width, 4 * width];
    for (let i = 3; i < data.length; i += 4) if (solid[i] && neighbours.every((step) => solid[i + step])) data[i] = 0;
  }
  context.putImageData(image, 0, 0);
}

/** Traces a shape where it lies. One that is not turned begins and ends with whole pixels. */
function traceInPlace(context: CanvasRenderingContext2D, { bounds, matrix, size }: paper.Shape, trace: Trace): void {
  const { a, b, c, d, tx, ty } = matrix;
  if (b === 0 && c === 0) {
    const [corner, end] = [bounds.topLeft.round(), bounds.bottomRight.round()];
    context.translate((corner.x + end.x) / 2, (corner.y + end.y) / 2);
    trace(context, end.x - corner.x, end.y - corner.y);
  } else {
    context.transform(a, b, c, d, tx, ty);
    trace(context, (size as paper.Size).width, (size as paper.Size).height);
  }
  context.resetTransform();
}

/** Draws a shape of the bitmap tools into the costume: filled when it has no stroke, else as an outline. */
function commitShape(shape: paper.Shape, raster: paper.Raster, trace: Trace): void {
  const [width, height] = [raster.width + 2 * MARGIN, raster.height + 2 * MARGIN];
  const context = makeCanvas(width, height).getContext("2d")!;
  const isFilled = !shape.strokeWidth;
  const style = canvasFillStyle(isFilled ? shape.fillColor : shape.strokeColor, context);
  if (!style) return;
  // It is as wide as it showed on the screen, maybe at another zoom than that of now: undo brings shapes back.
  const lineWidth = Math.round(shape.strokeWidth / (shape.data.zoomLevel ?? paper.view.zoom));
  // Half a pixel on either side would make two of one.
  const offset = MARGIN - (lineWidth % 2 ? 0.5 : 0);
  context.beginPath();
  context.translate(offset, offset);
  traceInPlace(context, shape, trace);
  // Drawn as a line, one of a single pixel would have gaps where it lies between two.
  const isThin = !isFilled && lineWidth <= 1;
  if (isFilled || isThin) context.fill();
  if (!isFilled) {
    context.lineWidth = lineWidth;
    context.lineJoin = "round";
    context.stroke();
  }
  sharpen(context, isThin);
  context.globalCompositeOperation = "source-in";
  context.fillStyle = style;
  // A gradient lies where the shape does.
  context.translate(MARGIN, MARGIN);
  context.fillRect(-MARGIN, -MARGIN, width, height);
  raster.drawImage(context.canvas, new paper.Point(-MARGIN, -MARGIN));
}

export const commitRectangleToRaster = (shape: paper.Shape, raster: paper.Raster): void =>
  commitShape(shape, raster, traceRectangle);

export const commitOvalToRaster = (shape: paper.Shape, raster: paper.Raster): void =>
  commitShape(shape, raster, traceEllipse);
