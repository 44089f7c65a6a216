import tinycolor from "tinycolor2";
import { makeCanvas } from "../canvas/layers.ts";

export type Bytes = readonly [red: number, green: number, blue: number, alpha: number] | Uint8ClampedArray;

export interface PixelBounds {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** The colour of one pixel. */
export const pixelAt = (x: number, y: number, context: CanvasRenderingContext2D): Uint8ClampedArray =>
  context.getImageData(x, y, 1, 1).data;

/** A colour as a canvas gives it back: one that is nearly transparent loses some of its digits there. */
export function colorToBytes(color: string): Bytes {
  const { r, g, b, a } = tinycolor(color).toRgb();
  const context = makeCanvas(1, 1).getContext("2d")!;
  context.putImageData(new ImageData(Uint8ClampedArray.of(r, g, b, Math.round(a * 255)), 1, 1), 0, 0);
  return pixelAt(0, 0, context);
}

/** The smallest rectangle around all pixels that show, without area when there are none. */
export function findOpaqueBounds({ data, width, height }: ImageData): PixelBounds {
  // Whole pixels at once: only the alpha byte of each counts, and a byte order is that of every browser's machine.
  const pixels = new Uint32Array(data.buffer, data.byteOffset, width * height);
  const shows = (from: number, to: number, step: number) => {
    for (let i = from; i < to; i += step) if (pixels[i]! >>> 24 !== 0) return true;
    return false;
  };
  let top = 0;
  while (top < height && !shows(top * width, (top + 1) * width, 1)) top++;
  if (top === height) return { x: 0, y: 0, width: 0, height: 0 };
  let bottom = height;
  while (!shows((bottom - 1) * width, bottom * width, 1)) bottom--;
  let left = 0;
  while (!shows(top * width + left, bottom * width, width)) left++;
  let right = width;
  while (!shows(top * width + right - 1, bottom * width, width)) right--;
  return { x: left, y: top, width: right - left, height: bottom - top };
}

/** A part of an image, of one pixel at least. */
export function cropImage(image: ImageData, { x, y, width, height }: PixelBounds): ImageData {
  const part = new ImageData(width || 1, height || 1);
  const row = 4 * part.width;
  for (let i = 0; i < part.height; i++) {
    const start = 4 * ((y + i) * image.width + x);
    part.data.set(image.data.subarray(start, start + row), i * row);
  }
  return part;
}

/** The smallest rectangle around all pixels that show in a canvas, or for a part of it. */
export function opaqueBounds(context: CanvasRenderingContext2D, part?: PixelBounds): PixelBounds {
  const { x, y, width, height } = part ?? { x: 0, y: 0, ...sizeOf(context.canvas) };
  const found = findOpaqueBounds(context.getImageData(x, y, width, height));
  return { ...found, x: found.x + x, y: found.y + y };
}

const sizeOf = ({ width, height }: HTMLCanvasElement) => ({ width, height });
