import tinycolor from "tinycolor2";

/** Hue, saturation and brightness from 0 to 100 each, and alpha from 0 to 1. */
export type PickerColor = [hue: number, saturation: number, brightness: number, alpha: number];

/** The hue runs from 0 to 100 in the picker, and is turned into degrees here alone. */
const HUE_SCALE = 3.6;

export function colorToPickerHsv(color: string): PickerColor {
  const { h, s, v, a } = tinycolor(color).toHsv();
  // Black says nothing about its saturation: the next brighter colour should be a full one.
  return [h / HUE_SCALE, s === 0 && v === 0 ? 100 : s * 100, v * 100, a];
}

export const pickerHsvToHex = (hue: number, saturation: number, brightness: number): string =>
  tinycolor({ h: hue * HUE_SCALE, s: saturation / 100, v: brightness / 100 }).toHexString();

/** Two digits for an opacity from 0 to 1. */
export const alphaToHex = (alpha: number): string =>
  Math.round(alpha * 255)
    .toString(16)
    .padStart(2, "0");

/** Whatever names a colour, as "#" with six digits, or eight where it is not opaque. Other text means no colour. */
export function normalizeHexColor(text: string): string {
  // A digit too many is left out.
  const color = tinycolor(/^#[0-9a-f]{5}([0-9a-f]{2})?$/i.test(text) ? text.slice(0, -1) : text);
  if (!color.isValid()) return "#00000000";
  return color.getAlpha() < 1 ? color.toHex8String() : color.toHexString();
}
