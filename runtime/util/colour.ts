export interface Rgb {
  r: number;
  g: number;
  b: number;
  /** 0 to 255; missing means opaque. */
  a?: number;
}

/** Reads "#rgb" and "#rrggbb", with or without the sign. */
export function hexToRgb(hex: string): Rgb | null {
  const match = /^#?([\da-f]{3}|[\da-f]{6})$/i.exec(hex.trim());
  if (!match) return null;
  const digits = match[1]!.length === 3 ? match[1]!.replace(/./g, "$&$&") : match[1]!;
  const value = Number.parseInt(digits, 16);
  return { r: value >> 16, g: (value >> 8) & 255, b: value & 255 };
}

/** Reads a whole number 0xAARRGGBB; no alpha byte means opaque. */
export function decimalToRgb(decimal: number): Rgb {
  const value = decimal >>> 0;
  const a = value >>> 24;
  return { r: (value >> 16) & 255, g: (value >> 8) & 255, b: value & 255, a: a > 0 ? a : 255 };
}

/** The darker colours of borders and empty slots that go with a block's own, for who names only that. */
export function shadesOf(colour: string): [secondary: string, tertiary: string] {
  const rgb = hexToRgb(String(colour));
  if (!rgb) return [colour, colour];
  const darker = (share: number) => {
    const channels = [rgb.r, rgb.g, rgb.b].map((channel) => Math.round(channel * share));
    return `#${channels.map((channel) => channel.toString(16).padStart(2, "0")).join("")}`;
  };
  return [darker(0.875), darker(0.75)];
}
