// What the colour controls do to the drawing. Each function tells whether anything has changed.

import { getItemsCompoundPath, isGroup, isPointText, isRaster } from "../items/kinds.ts";
import { selectedLeafItems } from "../items/selection.ts";
import { findItems } from "../items/walk.ts";
import paper from "../paper.ts";
import type { GradientType } from "../store/enums.ts";
import { type ColorValue, NO_TEXT_COLOR } from "./color-value.ts";
import { buildGradientColor, clearAlpha, pickSecondColor } from "./gradient.ts";

export type PaintedPart = "fillColor" | "strokeColor";

/** Pictures have no colour that could be changed. */
export const selectedColoredItems = (): paper.Item[] => selectedLeafItems().filter((item) => !isRaster(item));

/** The selected items and the text that is being written. A part of a compound path stands for the whole. */
export function itemsForColoring(textEditTarget: number | null): paper.Item[] {
  const written = textEditTarget === null ? [] : findItems({ match: ({ id }) => id === textEditTarget });
  const items = [...selectedColoredItems(), ...written].map((item) => getItemsCompoundPath(item) ?? item);
  return [...new Set(items)].filter((item) => !isGroup(item));
}

/** Applies a change to every item, also after one of them has changed. */
const changeEach = (items: paper.Item[], change: (item: paper.Item) => boolean): boolean =>
  items.map(change).includes(true);

const colorText = (color: paper.Color | null | undefined): ColorValue =>
  color && color.alpha > 0 ? color.toCSS(false) : null;

const sameColor = (color: paper.Color | null, value: ColorValue): boolean =>
  color && value ? !color.gradient && color.toCSS(false) === new paper.Color(value).toCSS(false) : !color && !value;

const colorOf = (item: paper.Item, value: ColorValue): ColorValue =>
  value ?? (isPointText(item) ? NO_TEXT_COLOR : null);

/** The same gradient in other colours. */
function withStops(color: paper.Color, colors: [ColorValue, ColorValue]): paper.Color {
  const { gradient, origin, destination, highlight } = color;
  const stops = gradient!.stops.map(({ offset }, i) => [colors[i], offset]);
  return new paper.Color({ gradient: { stops, radial: gradient!.radial }, origin, destination, highlight } as object);
}

/** A new colour for one end of a gradient; the other end follows it where it fades out. */
function changeStop(color: paper.Color, index: number, value: ColorValue): paper.Color | null {
  const { stops } = color.gradient!;
  if (sameColor(stops[index]!.color, value)) return null;
  const other = stops[1 - index]!.color;
  const changed = value ?? clearAlpha(other.toCSS(false));
  const kept = other.alpha === 0 ? clearAlpha(changed) : other.toCSS(false);
  return withStops(color, index === 0 ? [changed, kept] : [kept, changed]);
}

/** `index` names the end of a gradient, which counts while the style is not `isSolid`. */
export function setColorOnSelection(
  value: ColorValue,
  index: number,
  isSolid: boolean,
  part: PaintedPart,
  textEditTarget: number | null,
): boolean {
  return changeEach(itemsForColoring(textEditTarget), (item) => {
    const color = item[part];
    if (!isSolid && color?.gradient?.stops.length === 2) {
      const changed = changeStop(color, index, value);
      if (changed) item[part] = changed;
      return !!changed;
    }
    const wanted = colorOf(item, value);
    if (sameColor(color, value) || sameColor(color, wanted)) return false;
    item[part] = wanted as unknown as paper.Color;
    return true;
  });
}

export const setStrokeWidthOnSelection = (width: number, textEditTarget: number | null): boolean =>
  changeEach(itemsForColoring(textEditTarget), (item) => {
    if (item.strokeWidth === width) return false;
    item.strokeWidth = width;
    return true;
  });

/** Gives an outline to items whose own has no width. */
export const showStrokesOnSelection = (textEditTarget: number | null): boolean =>
  changeEach(itemsForColoring(textEditTarget), (item) => {
    if (item.strokeWidth > 0) return false;
    item.strokeWidth = 1;
    return true;
  });

function isGradientOfType({ gradient, origin, destination }: paper.Color, type: GradientType): boolean {
  if (gradient!.radial || type === "RADIAL") return !!gradient!.radial && type === "RADIAL";
  const { x, y } = destination.subtract(origin);
  return Math.abs(type === "HORIZONTAL" ? y : x) < 1e-8;
}

function changeGradientType(item: paper.Item, type: GradientType, part: PaintedPart): boolean {
  const color = item[part];
  const stops = color?.gradient?.stops;
  let first = colorText(stops ? stops[0]?.color : color);
  let second = stops?.[1] ? colorText(stops[1].color) : pickSecondColor(first);
  if (type === "SOLID") {
    if (stops) item[part] = colorOf(item, first) as unknown as paper.Color;
    return !!stops;
  }
  const isHidden = part === "strokeColor" && item.strokeWidth === 0;
  if (isHidden || !color) {
    if (part === "strokeColor") item.strokeWidth = 1;
    [first, second] = ["black", "white"];
  } else if (stops && isGradientOfType(color, type)) return false;
  item[part] = buildGradientColor(first, second, type, item.bounds, null, item.strokeWidth);
  return true;
}

/** Gives items a gradient of another kind, keeping their colours, or their first colour alone. */
export const setGradientTypeOnSelection = (
  type: GradientType,
  part: PaintedPart,
  textEditTarget: number | null,
): boolean => changeEach(itemsForColoring(textEditTarget), (item) => changeGradientType(item, type, part));

export const swapColorsOnSelection = (part: PaintedPart, textEditTarget: number | null): boolean =>
  changeEach(itemsForColoring(textEditTarget), (item) => {
    const color = item[part];
    const stops = color?.gradient?.stops;
    if (stops?.length !== 2) return false;
    const [first, second] = stops.map((stop) => stop.color.toCSS(false));
    if (first === second) return false;
    item[part] = withStops(color!, [second!, first!]);
    return true;
  });
