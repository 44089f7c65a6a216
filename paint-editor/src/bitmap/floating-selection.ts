import { artBoardBounds } from "../canvas/art-board.ts";
import { drawnItems } from "../canvas/drawing-record.ts";
import { makeCanvas, paintingLayer, rasterItem } from "../canvas/layers.ts";
import { drawingContext } from "../canvas/raster-context.ts";
import { clampPoint } from "../geometry/constrain.ts";
import { isPointText, isRaster } from "../items/kinds.ts";
import { imageItem, imageOfItems } from "../items/raster-item.ts";
import { selectedLeafItems } from "../items/selection.ts";
import paper from "../paper.ts";
import type { Mode } from "../store/enums.ts";
import { commitOvalToRaster, commitRectangleToRaster } from "./commit-shapes.ts";
import { opaqueBounds } from "./pixels.ts";

/**
 * Takes the pixels in a rectangle out of the bitmap costume, as a selected image that floats above it. It hugs what is
 * drawn there; null when nothing is.
 */
export function liftPixels(rectangle: paper.Rectangle): paper.Raster | null {
  const topLeft = clampPoint(rectangle.topLeft.round(), artBoardBounds);
  const size = clampPoint(rectangle.bottomRight.round(), artBoardBounds).subtract(topLeft);
  if (size.x === 0 || size.y === 0) return null;
  const raster = rasterItem();
  const part = { x: topLeft.x, y: topLeft.y, width: size.x, height: size.y };
  const { x, y, width, height } = opaqueBounds(raster.context, part);
  if (width === 0) return null;
  const canvas = makeCanvas(width, height);
  canvas.getContext("2d")!.drawImage(raster.canvas, -x, -y);
  drawingContext(raster).clearRect(x, y, width, height);
  const image = imageItem(canvas, new paper.Point(x, y));
  paintingLayer().addChild(image);
  image.selected = true;
  return image;
}

/** Draws an image that floats above the bitmap costume into it, where it is and as it is turned and scaled. */
export function commitSelectionRaster(image: paper.Raster, raster: paper.Raster): void {
  const { a, b, c, d, tx, ty } = image.matrix;
  const { width, height, canvas } = image;
  // An image that only was moved keeps its pixels as they are.
  const isUpright = b === 0 && c === 0;
  const align = (middle: number, size: number) => (isUpright ? Math.round(middle - size / 2) + size / 2 : middle);
  const context = drawingContext(raster);
  context.save();
  context.imageSmoothingEnabled = false;
  context.setTransform(a, b, c, d, align(tx, Math.abs(a) * width), align(ty, Math.abs(d) * height));
  context.drawImage(canvas, -width / 2, -height / 2);
  context.restore();
}

/** Draws a text into the bitmap costume. */
export function commitTextToRaster(text: paper.PointText, raster: paper.Raster): void {
  const image = imageOfItems([text.clone({ insert: false })]);
  if (image.width && image.height) raster.drawImage(image.canvas, image.bounds.topLeft.floor());
}

/** Draws an item that floats above the bitmap costume into it. */
export function commitItemToRaster(item: paper.Item, raster: paper.Raster): void {
  if (isRaster(item)) commitSelectionRaster(item, raster);
  else if (isPointText(item)) commitTextToRaster(item, raster);
  else if (item instanceof paper.Shape) {
    if (item.type === "rectangle") commitRectangleToRaster(item, raster);
    else commitOvalToRaster(item, raster);
  }
}

/** The tool that takes up an item which floats above the bitmap costume. */
function modeOfItem(item: paper.Item): Mode {
  if (isRaster(item)) return "BIT_SELECT";
  if (isPointText(item)) return "BIT_TEXT";
  return (item as paper.Shape).type === "rectangle" ? "BIT_RECT" : "BIT_OVAL";
}

/** Undo can bring back what floated when another tool was in use. */
export function putDownStrayItems(mode: Mode): void {
  for (const item of drawnItems()) {
    if (modeOfItem(item) === mode) continue;
    commitItemToRaster(item, rasterItem());
    item.remove();
  }
}

/** The bitmap costume together with what floats above it until it is put down. */
export function bitmapWithSelection(): HTMLCanvasElement {
  const canvas = makeCanvas();
  canvas.getContext("2d")!.drawImage(rasterItem().canvas, 0, 0);
  const floating = floatingItem();
  if (floating) commitItemToRaster(floating, new paper.Raster({ canvas, insert: false } as object));
  return canvas;
}

/** A text that is being written is not selected, and floats like what is. */
export function floatingItem(): paper.Item | undefined {
  const selected = selectedLeafItems();
  return selected.length > 0 ? (selected.length === 1 ? selected[0] : undefined) : drawnItems().find(isPointText);
}
