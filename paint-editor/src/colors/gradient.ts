import tinycolor from "tinycolor2";
import paper from "../paper.ts";
import type { GradientType } from "../store/enums.ts";
import { type ColorValue, MIXED } from "./color-value.ts";

/** Items that differ have no colour in common. */
const known = (value: ColorValue): ColorValue => (value === MIXED ? null : value);

/** A colour as the vector library takes it. */
export const toColor = (value: ColorValue): paper.Color | null => (known(value) ? new paper.Color(value!) : null);

/** The same colour, fully transparent: a gradient that ends in it fades without turning grey. */
export function clearAlpha(color: ColorValue): string {
  const clear = toColor(color) ?? new paper.Color(0, 0, 0);
  clear.alpha = 0;
  return clear.toCSS(false);
}

/** Of a gradient across an item without any width. */
const MIN_EXTENT = 0.01;

/**
 * What an item within these bounds is painted with. A radial gradient has its centre at the given point, else in the
 * middle. No gradient is shorter than `minSize`.
 */
export function buildGradientColor(
  primary: ColorValue,
  secondary: ColorValue,
  type: GradientType,
  bounds: paper.Rectangle,
  radialCenter?: paper.Point | null,
  minSize?: number | null,
): paper.Color | null {
  if (type === "SOLID") return toColor(primary);
  const first = known(primary) ?? clearAlpha(secondary);
  const second = known(secondary) ?? clearAlpha(first);
  const [origin, destination] = gradientLine(type, bounds, radialCenter, minSize || MIN_EXTENT);
  const stops = [toColor(first), toColor(second)];
  return new paper.Color({ gradient: { stops, radial: type === "RADIAL" }, origin, destination } as object);
}

function gradientLine(
  type: GradientType,
  bounds: paper.Rectangle,
  radialCenter: paper.Point | null | undefined,
  minSize: number,
): [origin: paper.Point, destination: paper.Point] {
  const { center, width, height } = bounds;
  if (type === "RADIAL") {
    const origin = radialCenter ?? center;
    return [origin, origin.add([Math.max(width, height, minSize) / 2, 0])];
  }
  const isHorizontal = type === "HORIZONTAL";
  const extent = new paper.Point(
    isHorizontal ? Math.max(width, minSize) : 0,
    isHorizontal ? 0 : Math.max(height, minSize),
  );
  return [center.subtract(extent.divide(2)), center.add(extent.divide(2))];
}

/** A colour that stands out from the given one, for the other end of a gradient. */
export function pickSecondColor(color: ColorValue): ColorValue {
  if (color === MIXED) return null;
  if (color === null) return "#9966FF";
  const { h, s, v, a } = tinycolor(color).toHsv();
  if (a === 0) return "#9966FF";
  const isGrey = s <= 0.15;
  const changesBrightness = isGrey || v <= 0.4;
  return tinycolor({
    h: isGrey ? h : (h + 360 - 72) % 360,
    s,
    v: changesBrightness ? (v < 0.55 ? 1 : 0.1) : v,
  }).toHexString();
}
