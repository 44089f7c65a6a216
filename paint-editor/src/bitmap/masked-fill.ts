import { makeCanvas } from "../canvas/layers.ts";
import type { PixelBounds } from "./pixels.ts";

/** What a canvas fills with. */
export type FillStyle = string | CanvasGradient | CanvasPattern;

/** The fill style for a colour of a drawing item; null for none. */
export function canvasFillStyle(color: paper.Color | null, context: CanvasRenderingContext2D): FillStyle | null {
  if (!color) return null;
  // The library keeps the style that it made last, which may be in the coordinates of the view.
  const copy = color.clone() as paper.Color & { toCanvasStyle(context: CanvasRenderingContext2D): FillStyle };
  return copy.toCanvasStyle(context);
}

/** Whether parts that are drawn over one another would show. */
export const needsMaskedFill = (style: FillStyle | null): boolean =>
  style !== null &&
  (typeof style !== "string" || style.startsWith("rgba(") || (style.startsWith("#") && style.length > 7));

export interface MaskedFill {
  /** Draw here, in any opaque colour. */
  context: CanvasRenderingContext2D;
  /** To be called once at the end. */
  unmask(): void;
}

/**
 * Gives every pixel that is drawn the fill exactly once, however often it is drawn over. `part` is where something will be
 * drawn, in whole pixels.
 */
export function maskedFillContext(
  target: CanvasRenderingContext2D,
  style: FillStyle | null,
  part: PixelBounds = { x: 0, y: 0, width: target.canvas.width, height: target.canvas.height },
): MaskedFill {
  const fill = style ?? "#00000000";
  if (!needsMaskedFill(fill)) {
    target.fillStyle = fill;
    return { context: target, unmask: () => {} };
  }
  const [x, y] = [Math.max(0, part.x), Math.max(0, part.y)];
  const width = Math.max(1, Math.min(target.canvas.width, part.x + part.width) - x);
  const height = Math.max(1, Math.min(target.canvas.height, part.y + part.height) - y);
  const context = makeCanvas(width, height).getContext("2d")!;
  context.translate(-x, -y);
  const unmask = () => {
    context.globalCompositeOperation = "source-in";
    context.fillStyle = fill;
    context.fillRect(x, y, width, height);
    target.drawImage(context.canvas, x, y);
  };
  return { context, unmask };
}
