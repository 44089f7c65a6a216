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
  const [from, to] = [pixelsOf(source), pixelsOf(output)];
  const seed = from[y * width + x]!;
  const color = toPixel(paint);
  if (seed === color && source === output) return false;
  // Rows that are done are found by their pixels: in the source itself these have another colour by then.
  const isOpen =
    source === output ? (i: number) => from[i] === seed : (i: number) => from[i] === seed && to[i] !== color;
  // Whole runs of a row at a time; each leaves the places above and below it where other runs begin.
  const stack = [y * width + x];
  while (stack.length > 0) {
    const start = stack.pop()!;
    if (!isOpen(start)) continue;
    const row = start - (start % width);
    let left = start;
    while (left > row && isOpen(left - 1)) left--;
    let right = start;
    while (right < row + width - 1 && isOpen(right + 1)) right++;
    to.fill(color, left, right + 1);
    for (const offset of [-width, width]) {
      if (row + offset < 0 || row + offset >= from.length) continue;
      let isInRun = false;
      for (let i = left + offset; i <= right + offset; i++) {
        const open = isOpen(i);
        if (open && !isInRun) stack.push(i);
        isInRun = open;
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
