// The store calls this, and it is there before the vector library: nothing here may import the library.

import { refuse } from "../log.ts";
import type { GradientType } from "../store/enums.ts";
import { type ColorValue, MIXED } from "./color-value.ts";

/** Pictures alone say nothing about what to paint with. */
export interface SelectionStyles {
  fillColor?: ColorValue;
  fillColor2?: ColorValue;
  fillGradientType?: GradientType;
  /** The stroke is read from vector drawings only. */
  strokeColor?: ColorValue;
  strokeColor2?: ColorValue;
  strokeGradientType?: GradientType;
  /** Null when the items differ. */
  strokeWidth?: number | null;
  /** Of the outline of a bitmap shape, in pixels of the bitmap. */
  thickness?: number;
}

interface Paint {
  primary: ColorValue;
  secondary: ColorValue;
  type: GradientType;
}
const noPaint: Paint = { primary: null, secondary: null, type: "SOLID" };

const colorText = (color: paper.Color): ColorValue => (color.alpha === 0 ? null : color.toCSS(false));

/** The two colours of a gradient, and whether it is radial. */
export function readGradient(gradient: paper.Gradient): Paint {
  const { stops, radial } = gradient;
  if (stops.length !== 2) {
    const mixed: Paint = { primary: MIXED, secondary: MIXED, type: "SOLID" };
    return stops.length < 2 ? refuse(mixed, `Gradient has ${stops.length} stop(s)`) : mixed;
  }
  const [primary, secondary] = stops.map((stop) => colorText(stop.color));
  return { primary, secondary, type: radial ? "RADIAL" : "HORIZONTAL" };
}

function readPaint(color: paper.Color | null): Paint {
  if (!color) return noPaint;
  // A drawing of another program can have a pattern, which is no colour that could be shown.
  if ((color.type as string) === "pattern") return { ...noPaint, primary: MIXED };
  return color.gradient ? readGradient(color.gradient) : { ...noPaint, primary: colorText(color) };
}

/**
 * Linear gradients are stored by their two ends: only these tell a vertical one from a horizontal one. Those of a turned item
 * are a tiny bit off. A radial one stays so, however its item is turned.
 */
const isUpright = (color: paper.Color | null): boolean =>
  !!color?.gradient &&
  !color.gradient.radial &&
  Math.abs(Math.abs(color.destination.subtract(color.origin).angle) - 90) < 1e-6;

/** What two items have in common. */
function common(one: Paint, other: Paint): Paint {
  if (one.type !== other.type) return { primary: MIXED, secondary: MIXED, type: "SOLID" };
  const shared = (a: ColorValue, b: ColorValue) => (a === b ? a : MIXED);
  return {
    primary: shared(one.primary, other.primary),
    secondary: shared(one.secondary, other.secondary),
    type: one.type,
  };
}

/** The style that the items share. A part of a compound path stands for the whole; groups have no style. */
export function readSelectionStyles(items: readonly paper.Item[], bitmapMode: boolean): SelectionStyles {
  // Add-ons can send anything as a selection.
  if (!Array.isArray(items)) return {};
  const styled = items
    .map((item) => (item.parent?.className === "CompoundPath" ? item.parent : item))
    .filter((item) => item.className !== "Group");
  if (styled.every((item) => item.className === "Raster")) return {};
  const read = styled.map((item) => {
    const stroke = readPaint(item.strokeColor);
    const strokeOfItem = item.strokeWidth ? stroke : { ...stroke, primary: null, type: "SOLID" as const };
    // The outline of a bitmap shape is its one colour.
    const fill = bitmapMode && item.strokeColor ? strokeOfItem : readPaint(item.fillColor);
    const hasStroke = strokeOfItem.primary !== null || strokeOfItem.secondary !== null;
    return { fill, stroke: strokeOfItem, width: hasStroke ? item.strokeWidth : 0 };
  });
  const first = styled[0];
  const fill = read.map((each) => each.fill).reduce(common, read[0]?.fill ?? noPaint);
  const stroke = read.map((each) => each.stroke).reduce(common, read[0]?.stroke ?? noPaint);
  const direct = ({ type }: Paint, color: paper.Color | null) =>
    type !== "SOLID" && isUpright(color) ? "VERTICAL" : type;
  const styles: SelectionStyles = {
    fillColor: fill.primary,
    fillColor2: fill.secondary,
    fillGradientType: direct(fill, first && ((bitmapMode && first.strokeColor) || first.fillColor)),
  };
  if (bitmapMode) {
    const { strokeWidth, data } = first ?? {};
    if (strokeWidth && data?.zoomLevel) styles.thickness = strokeWidth / data.zoomLevel;
    return styles;
  }
  return {
    ...styles,
    strokeColor: stroke.primary,
    strokeColor2: stroke.secondary,
    strokeGradientType: direct(stroke, first?.strokeColor),
    strokeWidth: read.every((each) => each.width === read[0].width) ? (read[0]?.width ?? 0) : null,
  };
}
