import type { Costume } from "#runtime/model/records.ts";

/** What the user changes beside the zoom buttons. Lasts as long as the page. */
export interface OnionOptions {
  enabled: boolean;
  /** How many costumes before and after the edited one shine through. */
  previous: number;
  next: number;
  /** That of the nearest costumes in percent, and how much less each further one has. */
  opacity: number;
  opacityStep: number;
  layering: "front" | "behind";
  mode: "merge" | "tint";
}

/** A costume that shines through. */
export interface Skin {
  costume: Costume;
  /** From 0 to 1. */
  opacity: number;
  isBefore: boolean;
}

/** The neighbours that show, in the order of the costumes. */
export function chooseSkins(costumes: readonly Costume[], edited: Costume, options: OnionOptions): Skin[] {
  const current = costumes.indexOf(edited);
  const { next, opacity, opacityStep, previous } = options;
  const first = Math.max(0, current - previous);
  return costumes
    .slice(first, current + next + 1)
    .map((costume, i) => {
      const distance = Math.abs(first + i - current);
      const percent = opacity - opacityStep * (distance - 1);
      return { costume, opacity: percent / 100, isBefore: first + i < current };
    })
    .filter((skin) => skin.costume !== edited && skin.opacity > 0);
}

/** Red, green and blue, from 0 to 255. */
export type Tint = readonly [number, number, number];

export function readTint(colour: string): Tint {
  const value = Number.parseInt(colour.slice(1, 7), 16);
  return [value >> 16, (value >> 8) & 255, value & 255];
}

/** How bright black becomes, as a share of the tint. White gets all of it. */
const DARKEST = 1 / 3;

/** Gives pixels the colour of the tint, in their own brightness. What is transparent stays so. */
export function tintPixels(pixels: Uint8ClampedArray, [red, green, blue]: Tint): void {
  for (let i = 0; i < pixels.length; i += 4) {
    if (pixels[i + 3] === 0) continue;
    const brightness = (pixels[i]! + pixels[i + 1]! + pixels[i + 2]!) / (3 * 255);
    const share = DARKEST + brightness * (1 - DARKEST);
    pixels[i] = red * share;
    pixels[i + 1] = green * share;
    pixels[i + 2] = blue * share;
  }
}
