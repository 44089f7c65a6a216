// Files of bitmaps can say how dense their pixels are. Costumes have two pixels per stage unit and other pictures one, so an
// exported costume says it, and is as large as before when it is uploaded again. The numbers lie a hair beside those that
// screenshots of sharp screens have: these are pictures like any other.
import { chunk } from "../util/png.ts";

/** 5670 pixels per metre, both ways. */
const PNG_DENSITY = chunk("pHYs", Uint8Array.of(0, 0, 0x16, 0x26, 0, 0, 0x16, 0x26, 1));
/** The signature and the picture's size come first. */
const PNG_START = 33;
/** 57 pixels per centimetre. */
const JPEG_DENSITY = Uint8Array.of(2, 0, 57, 0, 57);
const JPEG_START = 13;

const textAt = (data: Uint8Array, start: number): string => String.fromCharCode(...data.subarray(start, start + 4));

const holds = (data: Uint8Array, part: Uint8Array, start: number): boolean =>
  start >= 0 && part.every((byte, i) => data[start + i] === byte);

/** Where a PNG file tells of its density, or -1. */
function findPngDensity(data: Uint8Array): number {
  const view = new DataView(data.buffer, data.byteOffset, data.byteLength);
  for (let at = PNG_START; at + 8 <= data.length; at += view.getUint32(at) + 12) {
    const type = textAt(data, at + 4);
    if (type === "pHYs") return at;
    if (type === "IDAT") break;
  }
  return -1;
}

const isPng = (data: Uint8Array): boolean => textAt(data, 12) === "IHDR";
const isJpeg = (data: Uint8Array): boolean => textAt(data, 6) === "JFIF";

/** The file of a costume as it leaves the editor. */
export function markCostumeDensity(data: Uint8Array): Uint8Array {
  if (isPng(data)) {
    const old = findPngDensity(data);
    const [start, end] = old < 0 ? [PNG_START, PNG_START] : [old, old + PNG_DENSITY.length];
    const marked = new Uint8Array(data.length + PNG_DENSITY.length - (end - start));
    marked.set(data.subarray(0, start));
    marked.set(PNG_DENSITY, start);
    marked.set(data.subarray(end), start + PNG_DENSITY.length);
    return marked;
  }
  if (!isJpeg(data)) return data;
  const marked = data.slice();
  marked.set(JPEG_DENSITY, JPEG_START);
  return marked;
}

export const hasCostumeDensity = (data: Uint8Array): boolean =>
  isPng(data) ? holds(data, PNG_DENSITY, findPngDensity(data)) : isJpeg(data) && holds(data, JPEG_DENSITY, JPEG_START);
