import { makeCanvas } from "../canvas/layers.ts";

/** A copy stretched to a size, mirrored where a side is negative. */
function stretch(canvas: HTMLCanvasElement, width: number, height: number): HTMLCanvasElement {
  const result = makeCanvas(Math.max(1, Math.abs(width)), Math.max(1, Math.abs(height)));
  const context = result.getContext("2d")!;
  context.scale(Math.sign(width) || 1, Math.sign(height) || 1);
  context.drawImage(canvas, Math.min(width, 0), Math.min(height, 0), result.width, result.height);
  return result;
}

export const mirrorHorizontally = (canvas: HTMLCanvasElement): HTMLCanvasElement =>
  stretch(canvas, -canvas.width, canvas.height);

export const mirrorVertically = (canvas: HTMLCanvasElement): HTMLCanvasElement =>
  stretch(canvas, canvas.width, -canvas.height);

/** Half a pixel counts as a whole one, mirrored or not. */
const scaled = (length: number, factor: number): number => Math.sign(factor) * Math.round(length * Math.abs(factor));

/** Takes the nearest pixels. A negative factor mirrors as well. */
export const scaleCanvas = (canvas: HTMLCanvasElement, scale: { x: number; y: number }): HTMLCanvasElement =>
  stretch(canvas, scaled(canvas.width, scale.x), scaled(canvas.height, scale.y));
