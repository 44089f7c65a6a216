/*
 * Derives the shades of an extension's blocks from the one colour that the extension brings. A
 * rule turns the hexadecimal colour into hue, saturation and value, shifts some of these within
 * limits, and turns the result back. The two exported rule sets are built from such small
 * functions, so they hold no state.
 */
import { clamp } from "#widgets/geometry.ts";

/** How a block set turns an extension's own colour into the shades of its blocks. */
export interface ExtensionColourRules {
  primary(colour: string): string;
  secondary(colour: string): string;
  tertiary(colour: string): string;
  quaternary(colour: string): string;
  categoryIconBackground(colour: string): string;
  categoryIconBorder(colour: string): string;
}

interface Hsv {
  /** 0 to 360; saturation and value 0 to 100. */
  h: number;
  s: number;
  v: number;
}

/** Reads "#" and six hexadecimal digits. */
export function hexToHsv(colour: string): Hsv {
  const number = Number.parseInt(colour.slice(1), 16);
  const red = ((number >> 16) & 255) / 255;
  const green = ((number >> 8) & 255) / 255;
  const blue = (number & 255) / 255;
  const value = Math.max(red, green, blue);
  const range = value - Math.min(red, green, blue);
  // Greys leave here, since the divisions below would be by zero. Black is among them.
  if (range === 0) return { h: 0, s: 0, v: 100 * value };
  const distance = (channel: number) => (value - channel) / 6 / range + 0.5;
  let hue: number;
  // Hue is counted in turns here. For #ff00aa it is 0.556 - 0.667 = -0.111, which the wrap below
  // makes 0.889, or 320 degrees.
  if (red === value) hue = distance(blue) - distance(green);
  else if (green === value) hue = 1 / 3 + distance(red) - distance(blue);
  else hue = 2 / 3 + distance(green) - distance(red);
  if (hue < 0) hue += 1;
  else if (hue > 1) hue -= 1;
  return { h: 360 * hue, s: 100 * (range / value), v: 100 * value };
}

/** Channels are cut, not rounded, so that colours stay those that stored projects show. */
export function hsvToHex({ h, s, v }: Hsv): string {
  const turn = h / 60;
  // A hue of 360 gives 6, which wraps to sector 0 like a hue of 0.
  const sector = Math.floor(turn) % 6;
  const rest = turn - Math.floor(turn);
  const saturation = s / 100;
  const full = (255 * v) / 100;
  const none = full * (1 - saturation);
  const falling = full * (1 - saturation * rest);
  const rising = full * (1 - saturation * (1 - rest));
  const channels = [
    [full, rising, none],
    [falling, full, none],
    [none, full, rising],
    [none, falling, full],
    [rising, none, full],
    [full, none, falling],
  ][sector];
  return `#${channels.map((channel) => Math.trunc(channel).toString(16).padStart(2, "0")).join("")}`;
}

/**
 * Parts that `change` does not return keep their value.
 */
const changed = (change: (hsv: Hsv) => Partial<Hsv>) => (colour: string) => {
  const hsv = hexToHsv(colour);
  return hsvToHex({ ...hsv, ...change(hsv) });
};

/**
 * The lower limit lifts dark colours: #808080 has value 50, plus 20 is 70, raised to 80, which
 * gives #cccccc.
 */
const lightPrimary = changed(({ s, v }) => ({ s: clamp(s - 20, 0, 50), v: clamp(v + 20, 80, 100) }));
const darkerTertiary = changed(({ v }) => ({ v: clamp(v - 20, 0, 100) }));

export const highContrastRules: ExtensionColourRules = {
  primary: lightPrimary,
  secondary: changed(({ s, v }) => ({ s: clamp(s - 40, 0, 50), v: clamp(v + 20, 80, 100) })),
  tertiary: darkerTertiary,
  quaternary: changed(({ s, v }) => ({ s: clamp(s - 60, 0, 100), v: clamp(v + 20, 90, 100) })),
  categoryIconBackground: lightPrimary,
  categoryIconBorder: darkerTertiary,
};

/**
 * Value falls by 70 but not below 20, so black does not stay black: it becomes #333333.
 */
const darkPrimary = changed(({ v }) => ({ v: Math.max(v - 70, 20) }));
const unchanged = (colour: string) => colour;

export const darkRules: ExtensionColourRules = {
  primary: darkPrimary,
  // The same grey as the secondary shades of the dark block set.
  secondary: () => "#4C4C4C",
  tertiary: unchanged,
  quaternary: unchanged,
  categoryIconBackground: darkPrimary,
  categoryIconBorder: unchanged,
};
