import { opaqueBounds } from "../bitmap/pixels.ts";
import { artBoardBounds } from "../canvas/art-board.ts";
import { makeCanvas, paintingLayer, rasterItem } from "../canvas/layers.ts";
import paper from "../paper.ts";
import { inkBounds } from "./ink-bounds.ts";

export const PIXELATED = "pixelated";

/** Shows the pixels of an image as squares, on the stage as well. */
export function keepPixels(image: paper.Raster): void {
  image.smoothing = "off";
  image.data = { rendering: PIXELATED };
}

/** An image from a canvas, with sharp pixels and with its top left corner at the given place. */
export function imageItem(canvas: HTMLCanvasElement, corner: paper.Point): paper.Raster {
  const image = new paper.Raster({ canvas, insert: false } as object);
  image.smoothing = "off";
  image.position = corner.add([canvas.width / 2, canvas.height / 2]);
  return image;
}

/** An image of items that lie in no drawing, as large as all that their texts show. */
export function imageOfItems(items: paper.Item[]): paper.Raster {
  const group = new paper.Group({ children: items, insert: false });
  const frame = new paper.Path.Rectangle({ rectangle: inkBounds(group), insert: false });
  return new paper.Group({ children: [frame, group], insert: false }).rasterize({ resolution: 72, insert: false });
}

/**
 * What is drawn in the bitmap costume, as an image in its place, or null for an empty one. With `insert` it joins the
 * drawing. The costume itself stays as it is.
 */
export function trimmedRasterItem(insert: boolean, canvas = rasterItem().canvas): paper.Raster | null {
  const { x, y, width, height } = opaqueBounds(canvas.getContext("2d")!);
  if (!width || !height) return null;
  const part = makeCanvas(width, height);
  part.getContext("2d")!.drawImage(canvas, -x, -y);
  const image = imageItem(part, artBoardBounds.topLeft.add([x, y]));
  if (insert) paintingLayer().addChild(image);
  return image;
}
