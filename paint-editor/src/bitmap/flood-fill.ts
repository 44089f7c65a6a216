import type { Bytes } from "./pixels.ts";

/** A colour as one number, in the order in which an image holds it. */
const toPixel = (bytes: Bytes): number => new Uint32Array(Uint8Array.from(bytes).buffer)[0]!;

const pixelsOf = ({ data, width, height }: ImageData) => new Uint32Array(data.buffer, data.byteOffset, width * height);

/**
 * Paints the region around a pixel that has the pixel's colour. `output` may be the source itself, or an empty image
 * that then holds the region alone. Returns whether anything was painted.
 */
export function floodFill(source: ImageData, output: ImageData, x: number, y: number, paint: Bytes): boolean {
  const { width, height } = source;
  if (x < 0 || y < 0 || x >= width || y >= height) return false;
  const isInPlace = source === output;
  const to = pixelsOf(output);
  // What is done is known by having another colour than the seed.
  const pixels = isInPlace ? to : pixelsOf(source).slice();
  const seed = pixels[y * width + x]!;
  const color = toPixel(paint);
  const done = isInPlace ? color : ~seed;
  if (seed === done) return false;
  // Whole runs of a row at a time; each leaves the places above and below it where other runs begin.
  const stack = [y * width + x];
  while (stack.length > 0) {
    const start = stack.pop()!;
    if (pixels[start] !== seed) continue;
    const row = start - (start % width);
    let left = start;
    while (left > row && pixels[left - 1] === seed) left--;
    let right = start + 1;
    while (right < row + width && pixels[right] === seed) right++;
    pixels.fill(done, left, right);
    if (!isInPlace) to.fill(color, left, right);
    for (const offset of [-width, width]) {
      if (row + offset < 0 || row + offset >= pixels.length) continue;
      for (let i = left + offset; i < right + offset; i++) {
        if (pixels[i] !== seed) continue;
        stack.push(i);
        while (i < right + offset && pixels[i] === seed) i++;
      }
    }
  }
  return true;
}

/** Paints every pixel that has the same colour as the one given, wherever it lies. */
export function fillEverywhere(source: ImageData, output: ImageData, x: number, y: number, paint: Bytes): boolean {
  const { width, height } = source;
  if (x < 0 || y < 0 || x >= width || y >= height) return false;
  const [from, to] = [pixelsOf(source), pixelsOf(output)];
  const seed = from[y * width + x]!;
  const color = toPixel(paint);
  if (seed === color && source === output) return false;
  for (let i = 0; i < from.length; i++) if (from[i] === seed) to[i] = color;
  return true;
}
