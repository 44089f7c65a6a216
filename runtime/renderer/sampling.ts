import type { Box } from "./box.ts";
import type { Drawable } from "./drawable.ts";
import { applyShapeEffects, SHAPE_EFFECTS_MASK } from "./effects.ts";
import type { Look } from "./look.ts";
import { hullOf, type Pixels } from "./pixels.ts";
import { type Summary, summaryOf, summaryWithin } from "./summary.ts";

/** A picture with its shape effects is kept with at most this many pixels. */
const MAX_SHAPED_PIXELS = 1 << 18;

/** The pixels of a drawable as its shape effects leave them; null = nothing to see. */
export function shapeOf(drawable: Drawable): Pixels | null {
  const { skin, scale } = drawable;
  const pixels = skin?.getPixels(Math.max(Math.abs(scale[0]), Math.abs(scale[1])) / 100, drawable) ?? null;
  if (!pixels || (drawable.enabledEffects & SHAPE_EFFECTS_MASK) === 0) return pixels;
  if (drawable.shape?.of !== pixels) drawable.shape = { of: pixels, pixels: applyShape(drawable, pixels) };
  return drawable.shape.pixels;
}

function applyShape(drawable: Drawable, source: Pixels): Pixels {
  const shrink = Math.min(1, Math.sqrt(MAX_SHAPED_PIXELS / (source.width * source.height)));
  const width = Math.max(1, Math.floor(source.width * shrink));
  const height = Math.max(1, Math.floor(source.height * shrink));
  const data = new Uint32Array(width * height);
  const point: [number, number] = [0, 0];
  for (let y = 0, at = 0; y < height; y++) {
    for (let x = 0; x < width; x++, at++) {
      point[0] = (x + 0.5) / width;
      point[1] = (y + 0.5) / height;
      applyShapeEffects(drawable, point);
      const column = Math.min(Math.max(Math.floor(point[0] * source.width), 0), source.width - 1);
      const row = Math.min(Math.max(Math.floor(point[1] * source.height), 0), source.height - 1);
      data[at] = source.data[row * source.width + column]!;
    }
  }
  return { width, height, data };
}

/** What the opaque pixels cover on the stage; null when there are none. */
export function opaqueBox(drawable: Drawable): Box | null {
  if (drawable.skin?.cover && (drawable.enabledEffects & SHAPE_EFFECTS_MASK) === 0) {
    // Its outline is known. Pixels would have to come from the graphics card, with each move of a sprite.
    drawable.place();
    return drawable.rightX > 0 && drawable.downY < 0 ? { ...drawable.quadBox() } : null;
  }
  const pixels = shapeOf(drawable);
  const hull = pixels && hullOf(pixels);
  if (!hull?.length) return null;
  drawable.place();
  const { originX, originY, rightX, rightY, downX, downY } = drawable;
  const box: Box = { left: Infinity, right: -Infinity, top: -Infinity, bottom: Infinity };
  for (let i = 0; i < hull.length; i += 2) {
    const u = hull[i]!;
    const v = hull[i + 1]!;
    const x = originX + u * rightX + v * downX;
    const y = originY + u * rightY + v * downY;
    if (x < box.left) box.left = x;
    if (x > box.right) box.right = x;
    if (y < box.bottom) box.bottom = y;
    if (y > box.top) box.top = y;
  }
  return box;
}

/** Points spread evenly over a part of the stage, in which shapes and colours are compared. */
export interface Raster {
  columns: number;
  rows: number;
  left: number;
  top: number;
  stepX: number;
  stepY: number;
}

/** Small parts are looked at in half units, since bitmaps have two pixels a unit. */
const FINE_AREA = 128 * 128;

export function rasterOf({ left, right, top, bottom }: Box): Raster {
  const width = right - left;
  const height = top - bottom;
  const density = width * height > FINE_AREA ? 1 : 2;
  // Narrow overlaps still get a few points across.
  const columns = Math.max(4, Math.ceil(width * density));
  const rows = Math.max(4, Math.ceil(height * density));
  return { columns, rows, left, top, stepX: width / columns, stepY: height / rows };
}

/**
 * Reads a drawable's pixels along the rows of a raster. After `startRow`, column i from `first` up to, not including,
 * `end` lies at pixel (x + i * stepX, y + i * stepY); all others lie outside of the picture.
 */
export class RowReader {
  first = 0;
  end = 0;
  x = 0;
  y = 0;
  readonly stepX: number;
  readonly stepY: number;
  readonly width: number;
  readonly data: Uint32Array;
  /** Set where colours count and effects change them. */
  look: Look | null = null;
  readonly #pixels: Pixels;
  readonly #blocks: Uint32Array;
  readonly #columns: number;
  readonly #startX: number;
  readonly #startY: number;
  readonly #rowX: number;
  readonly #rowY: number;

  constructor(drawable: Drawable, pixels: Pixels, raster: Raster) {
    drawable.place();
    const { originX, originY, rightX, rightY, downX, downY } = drawable;
    const determinant = rightX * downY - rightY * downX;
    const across = determinant === 0 ? Number.NaN : pixels.width / determinant;
    const down = determinant === 0 ? Number.NaN : pixels.height / determinant;
    const x = raster.left + raster.stepX / 2 - originX;
    const y = raster.top - raster.stepY / 2 - originY;
    this.width = pixels.width;
    this.data = pixels.data;
    this.#pixels = pixels;
    this.#blocks = summaryOf(pixels);
    this.#columns = raster.columns;
    this.#startX = (x * downY - y * downX) * across;
    this.#startY = (y * rightX - x * rightY) * down;
    this.stepX = raster.stepX * downY * across;
    this.stepY = -raster.stepX * rightY * down;
    this.#rowX = raster.stepY * downX * across;
    this.#rowY = -raster.stepY * rightX * down;
  }

  startRow(row: number): void {
    this.x = this.#startX + row * this.#rowX;
    this.y = this.#startY + row * this.#rowY;
    this.first = 0;
    this.end = this.#columns;
    this.#clip(this.x, this.stepX, this.width);
    this.#clip(this.y, this.stepY, this.#pixels.height);
  }

  /** What may be found among some columns and rows of the raster, the last ones included. */
  summary(firstColumn: number, lastColumn: number, firstRow: number, lastRow: number): Summary {
    const x = this.#startX + firstColumn * this.stepX + firstRow * this.#rowX;
    const y = this.#startY + firstColumn * this.stepY + firstRow * this.#rowY;
    const acrossX = (lastColumn - firstColumn) * this.stepX;
    const acrossY = (lastColumn - firstColumn) * this.stepY;
    const downX = (lastRow - firstRow) * this.#rowX;
    const downY = (lastRow - firstRow) * this.#rowY;
    const summary = summaryWithin(
      this.#pixels,
      this.#blocks,
      x + Math.min(acrossX, 0) + Math.min(downX, 0),
      y + Math.min(acrossY, 0) + Math.min(downY, 0),
      x + Math.max(acrossX, 0) + Math.max(downX, 0),
      y + Math.max(acrossY, 0) + Math.max(downY, 0),
    );
    return this.look ? this.look.summary(summary) : summary;
  }

  /** Keeps the columns whose coordinate lies from 0 up to, not including, the limit. */
  #clip(start: number, step: number, limit: number): void {
    const inside = (column: number) => {
      const value = start + column * step;
      return value >= 0 && value < limit;
    };
    if (step !== 0) {
      const a = -start / step;
      const b = (limit - start) / step;
      this.first = Math.max(this.first, Math.floor(Math.min(a, b)));
      this.end = Math.min(this.end, Math.ceil(Math.max(a, b)) + 1);
    }
    // The division may be off by one.
    while (this.first < this.end && !inside(this.first)) this.first++;
    while (this.first < this.end && !inside(this.end - 1)) this.end--;
  }
}

const TILE = 16;

/**
 * Goes over a raster in tiles, leaving out those in which nothing can be found. `found` looks at columns `first` up to,
 * not including, `end` of the row that all readers stand at, and ends the search by returning true.
 */
export function search(
  raster: Raster,
  readers: RowReader[],
  isWorthwhile: (firstColumn: number, lastColumn: number, firstRow: number, lastRow: number) => boolean,
  found: (first: number, end: number) => boolean,
): boolean {
  const { columns, rows } = raster;
  const spans: number[] = [];
  for (let top = 0; top < rows; top += TILE) {
    const bottom = Math.min(rows, top + TILE);
    spans.length = 0;
    for (let left = 0; left < columns; left += TILE) {
      const right = Math.min(columns, left + TILE);
      if (!isWorthwhile(left, right - 1, top, bottom - 1)) continue;
      if (spans[spans.length - 1] === left) spans[spans.length - 1] = right;
      else spans.push(left, right);
    }
    if (spans.length === 0) continue;
    for (let row = top; row < bottom; row++) {
      for (const reader of readers) reader.startRow(row);
      for (let i = 0; i < spans.length; i += 2) if (found(spans[i]!, spans[i + 1]!)) return true;
    }
  }
  return false;
}
