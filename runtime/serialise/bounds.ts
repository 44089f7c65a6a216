import { detectFormat } from "../storage/asset.ts";
import { countRepeats } from "../svg/index.ts";
import { fromBase64 } from "../util/base64.ts";
import { imageSize } from "./image-size.ts";

// A few kilobytes can unpack to more than a machine has memory, or to a drawing that never ends. These bounds lie far
// above what large projects have. Where a file is large itself, it may grow in proportion.

const MEGABYTE = 2 ** 20;
/** Of all files of an archive together, and of the one that describes the project. */
const unpacked = { least: 1024 * MEGABYTE, growth: 10 };
const description = { least: 128 * MEGABYTE, growth: 30 };
/** Of one object of a project's history, which may be the project as a whole. */
const historyObject = { least: 256 * MEGABYTE, growth: 100 };
/** Of one picture, and of all pictures of a project together. */
const MOST_PIXELS = 2 ** 27;
const allPixels = { least: 2 ** 30, growth: 100 };
/** See `countRepeats`; of all drawings of a project together. */
const MOST_REPEATS = 250_000;

const boundOf = ({ least, growth }: typeof unpacked, bytes: number): number => Math.max(least, growth * bytes);

/** A file would grow beyond what a machine can bear. The message tells the user which and why. */
export class TooLargeError extends Error {}

const inMegabytes = (bytes: number): string => `${Math.round(bytes / MEGABYTE).toLocaleString("en")} MB`;

/** Throws when the files of an archive, before they are unpacked, are too large. `main` describes the project. */
export function checkArchive(packedSize: number, sizes: Iterable<number>, mainSize: number): void {
  const size = [...sizes].reduce((sum, each) => sum + each, 0);
  if (size > boundOf(unpacked, packedSize)) {
    throw new TooLargeError(`This file is too large: unpacked it would have ${inMegabytes(size)}.`);
  }
  if (mainSize > boundOf(description, packedSize)) {
    throw new TooLargeError(`This file is too large: its scripts and lists alone have ${inMegabytes(mainSize)}.`);
  }
}

/** Throws when an object of a history is too large for what is stored of it. */
export function checkHistoryObject(packedSize: number, size: number): void {
  if (size <= boundOf(historyObject, packedSize)) return;
  throw new TooLargeError(
    `A version in this project's history is too large: unpacked it would have ${inMegabytes(size)}.`,
  );
}

interface Weight {
  /** Width and height of the largest bitmap, which may stand inside a drawing. */
  largest: [number, number];
  pixels: number;
  repeats: number;
}

const EMBEDDED = /\bdata:image\/([\w+.-]+)[^,"')]*,([^"')]*)/g;

/** A long document type may stand before the root by which drawings are known. */
const isMarkup = (data: Uint8Array): boolean => new TextDecoder().decode(data.subarray(0, 64)).trimStart()[0] === "<";

/** What it takes to show a picture, as its file tells. */
function weigh(data: Uint8Array, depth = 0): Weight {
  const format = detectFormat(data) ?? (isMarkup(data) ? "svg" : null);
  if (format === null) return { largest: [0, 0], pixels: 0, repeats: 0 };
  if (format !== "svg") {
    const largest = imageSize(data, format);
    return { largest, pixels: largest[0] * largest[1], repeats: 0 };
  }
  const text = new TextDecoder().decode(data);
  const weight: Weight = { largest: [0, 0], pixels: 0, repeats: countRepeats(text) };
  if (depth > 3) return weight;
  for (const [address, , content] of text.matchAll(EMBEDDED)) {
    const inner = weigh(decodeAddress(address, content!), depth + 1);
    weight.pixels += inner.pixels;
    weight.repeats += inner.repeats;
    if (inner.largest[0] * inner.largest[1] > weight.largest[0] * weight.largest[1]) weight.largest = inner.largest;
  }
  return weight;
}

function decodeAddress(address: string, content: string): Uint8Array {
  try {
    const text = decodeURIComponent(content);
    return /;\s*base64\s*,/i.test(address.slice(0, 200)) ? fromBase64(text) : new TextEncoder().encode(text);
  } catch {
    // No browser can read it either.
    return new Uint8Array();
  }
}

/** Adds up what the pictures of a project or an upload come to. */
export class PictureBounds {
  #bytes = 0;
  #pixels = 0;
  #repeats = 0;

  /** Throws when the picture is too large, or all so far are together. */
  add(name: string, data: Uint8Array): void {
    const { largest, pixels, repeats } = weigh(data);
    this.#bytes += data.length;
    this.#pixels += pixels;
    this.#repeats += repeats;
    const [width, height] = largest;
    if (width * height > MOST_PIXELS) {
      const size = largest.map((side) => side.toLocaleString("en")).join(" × ");
      throw new TooLargeError(`The picture "${name}" is too large: it has ${size} pixels.`);
    }
    if (this.#pixels > boundOf(allPixels, this.#bytes)) {
      throw new TooLargeError(`The pictures are too large together: there is no room for "${name}".`);
    }
    if (this.#repeats > MOST_REPEATS) {
      throw new TooLargeError(`The picture "${name}" repeats its parts too often to be drawn.`);
    }
  }
}
