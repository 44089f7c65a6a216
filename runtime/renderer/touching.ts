/*
 * Tells whether a drawable is opaque at a point, shares an opaque point with another, or lies over
 * a colour. The two tests for areas first narrow the question to a box, then lay a raster over it
 * and hand `search` two checks: one on summaries, which rules out parts that can't match, and an
 * exact one along a row. The row readers given to `search` are the state both checks share. Pixels
 * are packed with red in the lowest byte and alpha in the highest.
 */
import type { Box } from "./box.ts";
import { intersect } from "./box.ts";
import { type Drawable, getTexturePoint } from "./drawable.ts";
import { lookOf } from "./look.ts";
import type { Pixels } from "./pixels.ts";
import { opaqueBox, RowReader, rasterOf, search, shapeOf } from "./sampling.ts";
import { colorBits, HAS_EMPTY, HAS_OPAQUE, HAS_TRANSLUCENT, mayHold, mayMix, WHITE_BITS } from "./summary.ts";

export type Color = readonly [number, number, number];

/** Colours that differ by less than this in each part count as the same. */
const TOLERANCE = 8;

/**
 * Also what `colorBelow` returns where nothing lies over the stage.
 */
const WHITE = 0xffffffff;

/** Whether the drawable is opaque at a point of the stage. */
export function coversPoint(drawable: Drawable, x: number, y: number): boolean {
  const { skin, scale } = drawable;
  // Scales are in per cent and may be negative: 50 and -200 ask for pixels fit for a factor of 2.
  const pixels = skin?.getPixels(Math.max(Math.abs(scale[0]), Math.abs(scale[1])) / 100, drawable);
  if (!pixels) return false;
  const [u, v] = getTexturePoint(drawable, [x, y]) as unknown as [number, number];
  // Put as a negation so that NaN counts as outside, too. 1 is excluded because it would lead to
  // the next row or past the end of the data.
  if (!(u >= 0 && u < 1 && v >= 0 && v < 1)) return false;
  // At 40 by 20 pixels, u = 0.25 and v = 0.5 give 10 * 40 + 10 = 410. Even the faintest alpha
  // counts as opaque.
  return pixels.data[Math.floor(v * pixels.height) * pixels.width + Math.floor(u * pixels.width)]! >>> 24 !== 0;
}

/** Whether two drawables have an opaque point in common, within a part of the stage if one is given. */
export function overlap(a: Drawable, aBox: Box, b: Drawable, within: Box | null): boolean {
  // Only `b` is placed here; `a` must already stand where `aBox` says. The cheap comparison of
  // boxes comes before `opaqueBox` looks for the opaque part.
  b.place();
  if (!intersect(aBox, b.quadBox())) return false;
  const bBox = opaqueBox(b);
  let common = bBox && intersect(aBox, bBox);
  if (common && within) common = intersect(common, within);
  if (!common) return false;
  const raster = rasterOf(common);
  const one = new RowReader(a, shapeOf(a)!, raster);
  const two = new RowReader(b, shapeOf(b)!, raster);
  return search(
    raster,
    [one, two],
    (left, right, top, bottom) =>
      (one.summary(left, right, top, bottom) & HAS_OPAQUE) !== 0 &&
      (two.summary(left, right, top, bottom) & HAS_OPAQUE) !== 0,
    (first, end) => meet(one, two, first, end),
  );
}

function meet(one: RowReader, two: RowReader, from: number, to: number): boolean {
  // Outside of its `first` and `end` a reader has no pixels for the row, so only columns that both
  // have may be read.
  const first = Math.max(from, one.first, two.first);
  const end = Math.min(to, one.end, two.end);
  const { data: oneData, width: oneWidth, x: oneX, y: oneY, stepX: oneStepX, stepY: oneStepY } = one;
  const { data: twoData, width: twoWidth, x: twoX, y: twoY, stepX: twoStepX, stepY: twoStepY } = two;
  if (oneStepY === 0 && twoStepY === 0) {
    // Upright sprites, the usual case: one row of pixels each.
    const oneRow = (oneY | 0) * oneWidth;
    const twoRow = (twoY | 0) * twoWidth;
    for (let i = first; i < end; i++) {
      if (
        oneData[oneRow + ((oneX + i * oneStepX) | 0)]! >>> 24 !== 0 &&
        twoData[twoRow + ((twoX + i * twoStepX) | 0)]! >>> 24 !== 0
      ) {
        return true;
      }
    }
    return false;
  }
  // Turned sprites change rows along the way, so the row is worked out anew for each column. `| 0`
  // cuts the fraction off: x = 2.5 with a step of 0.5 reads pixel 4 at column 3.
  for (let i = first; i < end; i++) {
    if (
      oneData[((oneY + i * oneStepY) | 0) * oneWidth + ((oneX + i * oneStepX) | 0)]! >>> 24 !== 0 &&
      twoData[((twoY + i * twoStepY) | 0) * twoWidth + ((twoX + i * twoStepX) | 0)]! >>> 24 !== 0
    ) {
      return true;
    }
  }
  return false;
}

/**
 * Alpha is ignored. For a part of 255, 248 still matches and 247 doesn't.
 */
const isNear = (pixel: number, [red, green, blue]: Color): boolean =>
  Math.abs((pixel & 255) - red) < TOLERANCE &&
  Math.abs(((pixel >>> 8) & 255) - green) < TOLERANCE &&
  Math.abs(((pixel >>> 16) & 255) - blue) < TOLERANCE;

/**
 * Whether the drawable lies over a colour as it shows, or its own parts of `ownColor` do. `others` are the drawables that count,
 * front to back; under them the stage is white.
 */
export function coversColor(
  drawable: Drawable,
  color: Color,
  ownColor: Color | undefined,
  others: Drawable[],
  within: Box | null,
): boolean {
  const box = opaqueBox(drawable);
  const part = box && within ? intersect(box, within) : box;
  if (!part) return false;
  const raster = rasterOf(part);
  const own = new RowReader(drawable, shapeOf(drawable)!, raster);
  // A ghost feels colours all the same.
  if (ownColor) own.look = lookOf(drawable, false);
  // Keeps the order front to back, on which both checks below depend.
  const below: RowReader[] = [];
  for (const other of others) {
    other.place();
    const pixels: Pixels | null = intersect(part, other.quadBox()) && shapeOf(other);
    if (!pixels) continue;
    const reader = new RowReader(other, pixels, raster);
    reader.look = lookOf(other, true);
    below.push(reader);
  }
  const whiteCounts = isNear(WHITE, color);
  // The bits stand for eighths of the scale: a part of 100 reaches from 92 to 108 and so needs
  // eighth 2 or 3.
  const bits = colorBits(color, TOLERANCE);
  const ownBits = ownColor && colorBits(ownColor, TOLERANCE);
  return search(
    raster,
    [own, ...below],
    (left, right, top, bottom) => {
      const summary = own.summary(left, right, top, bottom);
      // Parts where the drawable is empty, or can't hold its own colour, needn't be searched.
      if ((summary & HAS_OPAQUE) === 0 || (ownBits !== undefined && !mayHold(summary, ownBits))) return false;
      let mixed = 0;
      for (const reader of below) {
        const seen = reader.summary(left, right, top, bottom);
        // One layer that may hold the colour is enough for a closer look. Otherwise the bits of
        // all layers so far are gathered, since translucent ones can make the colour together.
        if (mayHold(seen, bits)) return true;
        mixed |= seen;
        // Nothing shows through from further below.
        if ((seen & (HAS_EMPTY | HAS_TRANSLUCENT)) === 0) return mayMix(mixed, bits);
      }
      // Down here the white stage may show through, as it is or as part of a mixture.
      return whiteCounts || mayMix(mixed | WHITE_BITS, bits);
    },
    (from, to) => {
      for (let i = Math.max(from, own.first), end = Math.min(to, own.end); i < end; i++) {
        const pixel = own.data[((own.y + i * own.stepY) | 0) * own.width + ((own.x + i * own.stepX) | 0)]!;
        if (pixel >>> 24 === 0) continue;
        if (ownColor && !isNear(own.look ? own.look.pixel(pixel) : pixel, ownColor)) continue;
        const seen = colorBelow(below, i);
        // The bare stage is the frequent case, and its answer is known beforehand.
        if (seen === WHITE ? whiteCounts : isNear(seen, color)) return true;
      }
      return false;
    },
  );
}

function colorBelow(readers: RowReader[], column: number): number {
  let red = 0;
  let green = 0;
  let blue = 0;
  /** Share of the light that still comes from further below. */
  let rest = 1;
  for (let k = 0; k < readers.length; k++) {
    const reader = readers[k]!;
    // This drawable doesn't reach the column, so the light goes on to the next one.
    if (column < reader.first || column >= reader.end) continue;
    const x = (reader.x + column * reader.stepX) | 0;
    const y = (reader.y + column * reader.stepY) | 0;
    let pixel = reader.data[y * reader.width + x]!;
    // An empty pixel stays 0, whatever the look would make of it.
    if (reader.look && pixel !== 0) pixel = reader.look.pixel(pixel);
    const alpha = pixel >>> 24;
    if (alpha === 0) continue;
    // With nothing in front, an opaque pixel is the answer as it stands.
    if (alpha === 255 && rest === 1) return pixel;
    // Alpha 128 in pure red takes 128 / 255 of the light. The white below adds 127 to each part,
    // which gives 255, 127, 127.
    const share = (rest * alpha) / 255;
    red += (pixel & 255) * share;
    green += ((pixel >>> 8) & 255) * share;
    blue += ((pixel >>> 16) & 255) * share;
    rest -= share;
    // What is left could change a part by about half a step at most.
    if (rest < 0.002) break;
  }
  if (rest === 1) return WHITE;
  const white = 255 * rest;
  // `255 << 24` is negative in 32 bits; `>>> 0` makes the result unsigned, so that it can equal
  // `WHITE`.
  return (
    (Math.round(red + white) | (Math.round(green + white) << 8) | (Math.round(blue + white) << 16) | (255 << 24)) >>> 0
  );
}
