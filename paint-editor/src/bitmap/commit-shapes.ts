import { makeCanvas } from "../canvas/layers.ts";
import paper from "../paper.ts";
import { canvasFillStyle } from "./masked-fill.ts";

/** Adds a shape to the path of a context, turned and moved as the shape is. */
type Trace = (context: CanvasRenderingContext2D, width: number, height: number) => void;

const traceRectangle: Trace = (context, width, height) => context.rect(-width / 2, -height / 2, width, height);
const traceEllipse: Trace = (context, width, height) => context.ellipse(0, 0, width / 2, height / 2, 0, 0, 2 * Math.PI);

/** What a shape is drawn on shows one pixel more on each side, so that its rim can be told there too. */
const MARGIN = 1;

/**
 * The browser draws round shapes not quite evenly, which shows in small ones. So the upper left quarter of what lies in
 * `box` is copied over the others, unless some of it is not on the canvas.
 */
function evenOut({ data, height, width }: ImageData, { left, right, top, bottom }: paper.Rectangle): void {
  if (left < 0 || top < 0 || right > width || bottom > height) return;
  const place = (x: number, y: number) => 4 * (y * width + x) + 3;
  for (let y = top; 2 * y < top + bottom; y++) {
    for (let x = left; 2 * x < left + right; x++) {
      const [mirroredX, mirroredY] = [left + right - 1 - x, top + bottom - 1 - y];
      const alpha = data[place(x, y)]!;
      data[place(mirroredX, y)] = data[place(x, mirroredY)] = data[place(mirroredX, mirroredY)] = alpha;
    }
  }
}

/** Leaves a line of one pixel around what is drawn. */
function hollowOut({ data, width }: ImageData): void {
  const solid = data.slice();
  const neighbours = [-4, 4, -4 * width, 4 * width];
  for (let i = 3; i < data.length; i += 4) if (solid[i] && neighbours.every((step) => solid[i + step])) data[i] = 0;
}

/** Traces a shape where it lies. One that is not turned begins and ends with whole pixels, which it gives. */
function traceInPlace(
  context: CanvasRenderingContext2D,
  { bounds, matrix, size }: paper.Shape,
  trace: Trace,
): paper.Rectangle | null {
  const { a, b, c, d, tx, ty } = matrix;
  const box = b === 0 && c === 0 ? new paper.Rectangle(bounds.topLeft.round(), bounds.bottomRight.round()) : null;
  if (box) context.translate(box.center.x, box.center.y);
  else context.transform(a, b, c, d, tx, ty);
  const { width, height } = box ?? (size as paper.Size);
  context.beginPath();
  trace(context, width, height);
  context.resetTransform();
  return box;
}

/** Draws a shape of the bitmap tools into the costume: filled when it has no stroke, else as an outline. */
function commitShape(shape: paper.Shape, raster: paper.Raster, trace: Trace): void {
  const [width, height] = [raster.width + 2 * MARGIN, raster.height + 2 * MARGIN];
  const context = makeCanvas(width, height).getContext("2d")!;
  const isFilled = !shape.strokeWidth;
  const style = canvasFillStyle(isFilled ? shape.fillColor : shape.strokeColor, context);
  if (!style) return;
  // It is as wide as it showed on the screen, maybe at another zoom than that of now: undo brings shapes back.
  const zoom = shape.data.zoomLevel ?? paper.view.zoom;
  const lineWidth = isFilled ? 0 : Math.max(1, Math.round(shape.strokeWidth / zoom));
  // Half a pixel on either side would make two of one.
  const offset = MARGIN - (lineWidth % 2 ? 0.5 : 0);
  context.translate(offset, offset);
  const box = traceInPlace(context, shape, trace);
  // Drawn as a line, one of a single pixel would have gaps where it lies between two.
  const isThin = lineWidth === 1;
  if (isFilled || isThin) context.fill();
  if (!isFilled) {
    context.lineWidth = lineWidth;
    context.lineJoin = "round";
    context.stroke();
  }

  // Bitmap costumes have no soft edges, so that a flood fill reaches up to a line.
  const image = context.getImageData(0, 0, width, height);
  const { data } = image;
  for (let i = 3; i < data.length; i += 4) data[i] = data[i]! < 128 ? 0 : 255;
  if (box) evenOut(image, new paper.Rectangle(box.point.add(offset), box.size).expand(lineWidth));
  if (isThin) hollowOut(image);
  context.putImageData(image, 0, 0);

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
