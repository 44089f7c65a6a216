import type { ColorStyle } from "./color-style-reducer.ts";
import { buildGradientColor } from "./gradient.ts";

export interface ItemStyle {
  fillColor: ColorStyle | null;
  strokeColor: ColorStyle | null;
  strokeWidth?: number | null;
}

/** Paints an item. Gradients span it as it is now, so shapes in the making are painted anew at every step. */
export function applyStyleToItem(item: paper.Item, { fillColor, strokeColor, strokeWidth }: ItemStyle): void {
  const paint = (style: ColorStyle | null) =>
    style && buildGradientColor(style.primary, style.secondary, style.gradientType, item.bounds, null, strokeWidth);
  item.fillColor = paint(fillColor);
  item.strokeColor = paint(strokeColor);
  if (typeof strokeWidth === "number") item.strokeWidth = strokeWidth;
}
