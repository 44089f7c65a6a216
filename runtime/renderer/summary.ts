import type { Pixels } from "./pixels.ts";

/** Side of the blocks of pixels that are summed up together. */
const BLOCK = 8;

/**
 * What a block of pixels holds. Eight bits each for red, green and blue tell which eighths of the scale occur among the
 * opaque pixels; the rest are the flags below.
 */
export type Summary = number;
export const HAS_OPAQUE = 1 << 24;
export const HAS_TRANSLUCENT = 1 << 25;
export const HAS_EMPTY = 1 << 26;

/** The colour bits that a colour needs, its neighbours within the tolerance included. */
export function colorBits([red, green, blue]: readonly [number, number, number], tolerance: number): Summary {
  const bits = (value: number) => {
    const low = Math.max(0, value - tolerance) >> 5;
    const high = Math.min(255, value + tolerance) >> 5;
    return (1 << low) | (1 << high);
  };
  return bits(red) | (bits(green) << 8) | (bits(blue) << 16);
}

export const mayHold = (summary: Summary, color: Summary): boolean =>
  (summary & color & 0xff) !== 0 && (summary & color & 0xff00) !== 0 && (summary & color & 0xff0000) !== 0;

export const WHITE_BITS = colorBits([255, 255, 255], 0);

/** Whether translucent pixels can make the colour out of others: each part lies between the least and the most there is. */
export function mayMix(summary: Summary, color: Summary): boolean {
  if ((summary & HAS_TRANSLUCENT) === 0) return false;
  for (let shift = 0; shift < 24; shift += 8) {
    const there = (summary >>> shift) & 255;
    const wanted = (color >>> shift) & 255;
    const lowest = there & -there;
    const highest = 1 << (31 - Math.clz32(there));
    if (wanted < lowest || (wanted & -wanted) > highest) return false;
  }
  return true;
}

const summaries = new WeakMap<Pixels, Uint32Array>();
const blocksAcross = (side: number) => Math.ceil(side / BLOCK);

function sumBlock({ width, height, data }: Pixels, column: number, row: number): Summary {
  const right = Math.min(width, (column + 1) * BLOCK);
  const bottom = Math.min(height, (row + 1) * BLOCK);
  let summary = 0;
  let last = -1;
  for (let y = row * BLOCK; y < bottom; y++) {
    for (let at = y * width + column * BLOCK, end = y * width + right; at < end; at++) {
      const pixel = data[at]!;
      // Most pixels are like the one before.
      if (pixel === last) continue;
      last = pixel;
      const alpha = pixel >>> 24;
      if (alpha === 0) summary |= HAS_EMPTY;
      else {
        summary |= alpha === 255 ? HAS_OPAQUE : HAS_OPAQUE | HAS_TRANSLUCENT;
        summary |= (1 << ((pixel >>> 5) & 7)) | (256 << ((pixel >>> 13) & 7)) | (65536 << ((pixel >>> 21) & 7));
      }
    }
  }
  return summary;
}

/** The blocks of a picture, row by row. */
export function summaryOf(pixels: Pixels): Uint32Array {
  let blocks = summaries.get(pixels);
  if (!blocks) {
    const columns = blocksAcross(pixels.width);
    blocks = new Uint32Array(columns * blocksAcross(pixels.height));
    for (let i = 0; i < blocks.length; i++) blocks[i] = sumBlock(pixels, i % columns, Math.floor(i / columns));
    summaries.set(pixels, blocks);
  }
  return blocks;
}

/** Brings the blocks up to date after a part of the picture has changed in place. */
export function refreshSummary(pixels: Pixels, left: number, top: number, right: number, bottom: number): void {
  const blocks = summaries.get(pixels);
  if (!blocks) return;
  const columns = blocksAcross(pixels.width);
  for (let row = Math.floor(top / BLOCK); row < blocksAcross(bottom); row++) {
    for (let column = Math.floor(left / BLOCK); column < blocksAcross(right); column++) {
      blocks[row * columns + column] = sumBlock(pixels, column, row);
    }
  }
}

/** Everything that may be found from pixel (left, top) to (right, bottom); outside of the picture all is empty. */
export function summaryWithin(
  pixels: Pixels,
  blocks: Uint32Array,
  left: number,
  top: number,
  right: number,
  bottom: number,
): Summary {
  const { width, height } = pixels;
  let summary = left < 0 || top < 0 || right >= width || bottom >= height ? HAS_EMPTY : 0;
  const columns = blocksAcross(width);
  const firstColumn = Math.max(0, Math.floor(left / BLOCK));
  const lastColumn = Math.min(columns - 1, Math.floor(right / BLOCK));
  const lastRow = Math.min(blocksAcross(height) - 1, Math.floor(bottom / BLOCK));
  for (let row = Math.max(0, Math.floor(top / BLOCK)); row <= lastRow; row++) {
    for (let column = firstColumn; column <= lastColumn; column++) summary |= blocks[row * columns + column]!;
  }
  return summary;
}
