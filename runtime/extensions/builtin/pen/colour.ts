import type { Rgb } from "../../../util/colour.ts";

/** Each from 0 to 100; the colour goes round. */
export interface PenColour {
  color: number;
  saturation: number;
  brightness: number;
  transparency: number;
}

export type PenParameter = keyof PenColour;

/** Red, green, blue and opacity from 0 to 1. */
export type Rgba = [number, number, number, number];

export function toRgba({ color, saturation, brightness, transparency }: PenColour): Rgba {
  const hue = (color / 100) * 6;
  const value = brightness / 100;
  const chroma = (saturation / 100) * value;
  const channel = (shift: number) => {
    const place = (shift + hue) % 6;
    return value - chroma * Math.max(0, Math.min(place, 4 - place, 1));
  };
  return [channel(5), channel(3), channel(1), 1 - transparency / 100];
}

export function fromRgb({ r, g, b, a = 255 }: Rgb): PenColour {
  const high = Math.max(r, g, b);
  const range = high - Math.min(r, g, b);
  let sixth = 0;
  if (range > 0) {
    if (high === r) sixth = ((g - b) / range + 6) % 6;
    else if (high === g) sixth = (b - r) / range + 2;
    else sixth = (r - g) / range + 4;
  }
  return {
    color: (sixth / 6) * 100,
    saturation: high === 0 ? 0 : (range / high) * 100,
    brightness: (high / 255) * 100,
    transparency: 100 - (a / 255) * 100,
  };
}

/** A hue of old projects, 0 to 200, darkened below a shade of 50 and lightened above it. */
export function fromHueAndShade(hue: number, shade: number): PenColour {
  const [r, g, b] = toRgba({ color: hue / 2, saturation: 100, brightness: 100, transparency: 0 });
  // Shades above 100 lead back to the dark end.
  const folded = shade > 100 ? 200 - shade : shade;
  const mix = (channel: number) =>
    255 * (folded < 50 ? (channel * (10 + folded)) / 60 : channel + ((1 - channel) * (folded - 50)) / 60);
  return fromRgb({ r: mix(r), g: mix(g), b: mix(b) });
}
