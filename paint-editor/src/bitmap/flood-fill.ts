import type { Bytes } from "./pixels.ts";

/**
 * How much each channel of pixels may differ that lie side by side in one region. So a gradient is one, and the sky of a
 * photo, but nothing that has an edge.
 */
const MOST = 8;
/** The same for a single pixel that has the region all around it: the grain of a photo, but no dot that was drawn. */
const MOST_OF_GRAIN = 24;

const pixelsOf = ({ data, width, height }: ImageData) => new Uint32Array(data.buffer, data.byteOffset, width * height);

function isNear(one: number, other: number, most = MOST): boolean {
  if (one === other) return true;
  for (let shift = 0; shift < 32; shift += 8) {
    if (Math.abs(((one >>> shift) & 255) - ((other >>> shift) & 255)) > most) return false;
  }
  return true;
}

/** Marks the region around a pixel: all that can be reached from it without crossing an edge. */
function findRegion(pixels: Uint32Array, width: number, seed: number): Uint8Array {
  const region = new Uint8Array(pixels.length);
  // Whole runs of a row at a time; each leaves the places above and below it where other runs begin.
  const stack = [seed];
  while (stack.length > 0) {
    const start = stack.pop()!;
    if (region[start]) continue;
    const row = start - (start % width);
    let left = start;
    while (left > row && !region[left - 1] && isNear(pixels[left - 1]!, pixels[left]!)) left--;
    let right = start + 1;
    while (right < row + width && !region[right] && isNear(pixels[right - 1]!, pixels[right]!)) right++;
    region.fill(1, left, right);
    for (const offset of [-width, width]) {
      if (row + offset < 0 || row + offset >= pixels.length) continue;
      let isNoted = false;
      for (let i = left; i < right; i++) {
        const place = i + offset;
        const isNew = !region[place] && isNear(pixels[i]!, pixels[place]!);
        // The one noted before reaches as far as here.
        if (isNew && !(isNoted && isNear(pixels[place - 1]!, pixels[place]!))) stack.push(place);
        isNoted = isNew;
      }
    }
  }
  takeGrain(region, pixels, width);
  return region;
}

function takeGrain(region: Uint8Array, pixels: Uint32Array, width: number): void {
  for (let i = width; i < region.length - width; i++) {
    const isWithin = !region[i] && region[i - 1] && region[i + 1] && region[i - width] && region[i + width];
    if (isWithin && isNear(pixels[i]!, pixels[i - 1]!, MOST_OF_GRAIN)) region[i] = 1;
  }
}

function paint(output: ImageData, color: Bytes, isWanted: (place: number) => boolean): boolean {
  const pixels = pixelsOf(output);
  const [pixel] = new Uint32Array(Uint8Array.from(color).buffer);
  let isChanged = false;
  for (let i = 0; i < pixels.length; i++) {
    if (pixels[i] === pixel || !isWanted(i)) continue;
    pixels[i] = pixel!;
    isChanged = true;
  }
  return isChanged;
}

const holds = ({ width, height }: ImageData, x: number, y: number) => x >= 0 && y >= 0 && x < width && y < height;

/**
 * Paints the region around a pixel. `output` may be the source itself, or an empty image that then holds the region alone.
 * Returns whether anything was painted.
 */
export function floodFill(source: ImageData, output: ImageData, x: number, y: number, color: Bytes): boolean {
  if (!holds(source, x, y)) return false;
  const region = findRegion(pixelsOf(source), source.width, y * source.width + x);
  return paint(output, color, (place) => region[place] === 1);
}

/** Paints every pixel that has nearly the same colour as the one given, wherever it lies. */
export function fillEverywhere(source: ImageData, output: ImageData, x: number, y: number, color: Bytes): boolean {
  if (!holds(source, x, y)) return false;
  const pixels = pixelsOf(source);
  const seed = pixels[y * source.width + x]!;
  return paint(output, color, (place) => isNear(pixels[place]!, seed));
}
