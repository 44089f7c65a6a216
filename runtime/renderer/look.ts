import type { Drawable } from "./drawable.ts";

/** From a pixel of the picture to the pixel that shows. */
export type Look = (pixel: number) => number;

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

/** What the effects that leave the shape alone make of each pixel; null where they change nothing. */
export function lookOf({ factors }: Drawable, hasGhost: boolean): Look | null {
  const { color, brightness } = factors;
  const opacity = hasGhost ? factors.ghost : 1;
  if (color === 0 && brightness === 0 && opacity === 1) return null;
  let lastPixel = 0;
  let lastShown = 0;
  return (pixel) => {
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
  };
}
