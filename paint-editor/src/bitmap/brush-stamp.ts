import { makeCanvas } from "../canvas/layers.ts";
import type { FillStyle } from "./masked-fill.ts";
import type { PixelBounds } from "./pixels.ts";

interface Place {
  x: number;
  y: number;
}

/** The rows of a round mark without soft edges: where each begins, in pixels from the left. */
function stampRows(diameter: number): number[] {
  const radius = diameter / 2;
  return Array.from({ length: diameter }, (_, row) => {
    const y = row + 0.5 - radius;
    // Whether a pixel belongs to the mark is decided at its middle.
    return Math.max(0, Math.ceil(radius - Math.sqrt(radius * radius - y * y) - 0.5));
  });
}

/**
 * One mark of a brush. An eraser's is white with a dark rim, so that it can be seen on any ground as its cursor: what is
 * opaque in it is what it erases.
 */
export function brushStamp(diameter: number, fillStyle: FillStyle | null, isErasing = false): HTMLCanvasElement {
  const canvas = makeCanvas(diameter, diameter);
  const context = canvas.getContext("2d")!;
  const fill = (size: number, style: FillStyle) => {
    context.fillStyle = style;
    const inset = (diameter - size) / 2;
    for (const [row, start] of stampRows(size).entries()) {
      context.fillRect(inset + start, inset + row, size - 2 * start, 1);
    }
  };
  if (isErasing || fillStyle === null) {
    fill(diameter, "#888888");
    if (diameter > 2) fill(diameter - 2, "#ffffff");
  } else fill(diameter, fillStyle);
  return canvas;
}

/** Calls back for places from one point to the other, at most a pixel apart, and at least once. */
export function forEachLinePixel(from: Place, to: Place, act: (x: number, y: number) => void): void {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const steps = Math.ceil(Math.max(Math.abs(dx), Math.abs(dy)));
  act(from.x, from.y);
  for (let step = 1; step <= steps; step++) act(from.x + (dx * step) / steps, from.y + (dy * step) / steps);
}

/** Where a line of marks lies, in whole pixels. */
export function boundsOfLine(from: Place, to: Place, size: number): PixelBounds {
  return {
    x: Math.floor(Math.min(from.x, to.x)) - size,
    y: Math.floor(Math.min(from.y, to.y)) - size,
    width: Math.ceil(Math.abs(from.x - to.x)) + 2 * size + 1,
    height: Math.ceil(Math.abs(from.y - to.y)) + 2 * size + 1,
  };
}

/** Where a mark begins whose middle is the pixel under the pointer. Rounded up, one of a single pixel would miss it. */
export const stampStart = (place: number, size: number): number => Math.trunc(place) - Math.floor(size / 2);

/** Draws a mark where the pointer is. */
export const drawStamp = (context: CanvasRenderingContext2D, stamp: HTMLCanvasElement, x: number, y: number): void =>
  context.drawImage(stamp, stampStart(x, stamp.width), stampStart(y, stamp.width));
