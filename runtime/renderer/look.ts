import type { Drawable } from "./drawable.ts";
import { HAS_OPAQUE, HAS_TRANSLUCENT, type Summary } from "./summary.ts";

/** How a picture shows: pixel by pixel, and what a part of it may hold then. */
export interface Look {
  pixel(pixel: number): number;
  summary(summary: Summary): Summary;
}

const clamp = (value: number) => Math.min(Math.max(value, 0), 1);
const fraction = (value: number) => value - Math.floor(value);

/** Turns the hue by a share of the circle. Same steps as the shader, greys and blacks included. */
function turnHue([red, green, blue]: readonly [number, number, number], turn: number): [number, number, number] {
  let value = Math.max(red, green, blue);
  const span = value - Math.min(red, green, blue);
  let saturation = value > 0 ? span / value : 0;
  let hue = 0;
  if (span > 0) {
    if (value === red) hue = (green - blue) / span;
    else if (value === green) hue = (blue - red) / span + 2;
    else hue = (red - green) / span + 4;
  }
  if (value < 0.055) {
    hue = 0;
    saturation = 1;
    value = 0.055;
  } else if (saturation < 0.09) {
    hue = 0;
    saturation = 0.09;
  }
  const turned = fraction(hue / 6 + turn);
  const channel = (shift: number) =>
    value * (1 - saturation + saturation * clamp(Math.abs(fraction(turned + shift) * 6 - 3) - 1));
  return [channel(0), channel(2 / 3), channel(1 / 3)];
}

/** The eighths in which a channel may lie after a change of brightness. */
function brighten(bits: number, brightness: number): number {
  let result = 0;
  for (let i = 0; i < 8; i++) {
    if ((bits & (1 << i)) === 0) continue;
    const [low, high] = [i * 32, i * 32 + 31].map((value) => Math.round(clamp(value / 255 + brightness) * 255) >> 5);
    for (let j = low!; j <= high!; j++) result |= 1 << j;
  }
  return result;
}

/** A turned hue leaves the channels between the least and the greatest there was; greys go a little below. */
function anyHue(bits: number): number {
  const lowest = Math.max(0, 30 - Math.clz32(bits & -bits));
  const highest = 31 - Math.clz32(bits);
  return (2 << highest) - (1 << lowest);
}

/** What the effects that leave the shape alone make of a picture; null where they change nothing. */
export function lookOf({ factors }: Drawable, hasGhost: boolean): Look | null {
  const { color, brightness } = factors;
  const opacity = hasGhost ? factors.ghost : 1;
  if (color === 0 && brightness === 0 && opacity === 1) return null;
  let lastPixel = 0;
  let lastShown = 0;
  return {
    pixel(pixel) {
      // Most pixels are like the one before.
      if (pixel === lastPixel) return lastShown;
      let rgb: [number, number, number] = [
        (pixel & 255) / 255,
        ((pixel >>> 8) & 255) / 255,
        ((pixel >>> 16) & 255) / 255,
      ];
      if (color > 0) rgb = turnHue(rgb, color);
      const [red, green, blue] = rgb.map((channel) => Math.round(clamp(channel + brightness) * 255)) as typeof rgb;
      const alpha = Math.round((pixel >>> 24) * opacity);
      lastPixel = pixel;
      lastShown = (red | (green << 8) | (blue << 16) | (alpha << 24)) >>> 0;
      return lastShown;
    },
    summary(summary) {
      if ((summary & HAS_OPAQUE) === 0) return summary;
      let channels = [summary & 255, (summary >>> 8) & 255, (summary >>> 16) & 255];
      if (color > 0) channels = channels.fill(anyHue(channels[0]! | channels[1]! | channels[2]!));
      if (brightness !== 0) channels = channels.map((bits) => brighten(bits, brightness));
      const flags = (summary & ~0xffffff) | (opacity < 1 ? HAS_TRANSLUCENT : 0);
      return flags | channels[0]! | (channels[1]! << 8) | (channels[2]! << 16);
    },
  };
}
