/*
 * Converts effect values into factors and works out on the CPU which picture point an effect-bent
 * point shows. `Drawable.setEffects` stores each factor and sets or clears its mask bit;
 * `getTexturePoint` later hands the drawable to `applyShapeEffects`, which reads both. Bit and
 * factor must therefore change together.
 */
import { clamp } from "../util/numbers.ts";
import type { Drawable } from "./drawable.ts";

export type EffectName = "color" | "fisheye" | "whirl" | "pixelate" | "mosaic" | "brightness" | "ghost";

/** The graphic effects: their bit in a drawable's `enabledEffects`, and whether they move pixels. */
export const EFFECTS: Record<EffectName, { mask: number; changesShape: boolean }> = {
  color: { mask: 1 << 0, changesShape: false },
  fisheye: { mask: 1 << 1, changesShape: true },
  whirl: { mask: 1 << 2, changesShape: true },
  pixelate: { mask: 1 << 3, changesShape: true },
  mosaic: { mask: 1 << 4, changesShape: true },
  brightness: { mask: 1 << 5, changesShape: false },
  ghost: { mask: 1 << 6, changesShape: false },
};

export const EFFECT_NAMES = Object.keys(EFFECTS) as EffectName[];

/**
 * Bits 1 to 4 combined, 2 + 4 + 8 + 16 = 30.
 */
export const SHAPE_EFFECTS_MASK = Object.values(EFFECTS).reduce(
  (mask, effect) => (effect.changesShape ? mask | effect.mask : mask),
  0,
);

/** From the value that a project sets to the number that shader and `applyShapeEffects` work with. */
export const effectFactor: Record<EffectName, (value: number) => number> = {
  // Wraps into 0 to 1, negatives too: -50 gives -0.25, then 0.75.
  color: (value) => (((value / 200) % 1) + 1) % 1,
  // 0 gives the neutral exponent 1; everything from -100 down gives 0.
  fisheye: (value) => Math.max(0, (value + 100) / 100),
  whirl: (value) => (-value * Math.PI) / 180,
  pixelate: (value) => Math.abs(value) / 10,
  // Whole tiles per side: 30 gives 4, and 0 gives 1.
  mosaic: (value) => clamp(Math.round((Math.abs(value) + 10) / 10), 1, 512),
  brightness: (value) => clamp(value, -100, 100) / 100,
  ghost: (value) => 1 - clamp(value, 0, 100) / 100,
};

/** Factors that change nothing. */
export const neutralFactors = (): Record<EffectName, number> => ({
  color: 0,
  fisheye: 1,
  whirl: 0,
  pixelate: 0,
  mosaic: 1,
  brightness: 0,
  ghost: 1,
});

/** Moves a texture point (0 to 1, in place) to where the enabled shape effects take its colour from. Same steps as the shader. */
export function applyShapeEffects(drawable: Drawable, point: { [index: number]: number }): void {
  const { enabledEffects, factors } = drawable;
  let u = point[0]!;
  let v = point[1]!;
  // The order matters, since each step works on the point the previous one left.
  if (enabledEffects & EFFECTS.mosaic.mask) {
    u = (u * factors.mosaic) % 1;
    v = (v * factors.mosaic) % 1;
  }
  // Snaps to block centres: with 10 columns, u = 0.23 becomes 0.25. `setEffects` clears this bit
  // at 0, which keeps the divisor above zero.
  if (enabledEffects & EFFECTS.pixelate.mask) {
    const [width, height] = drawable.skin?.size ?? [1, 1];
    const columns = width / factors.pixelate;
    const rows = height / factors.pixelate;
    u = (Math.floor(u * columns) + 0.5) / columns;
    v = (Math.floor(v * rows) + 0.5) / rows;
  }
  if (enabledEffects & EFFECTS.whirl.mask) {
    const x = u - 0.5;
    const y = v - 0.5;
    // Full turn at the centre, fading to none at distance 0.5.
    const strength = Math.max(1 - Math.sqrt(x * x + y * y) / 0.5, 0);
    const angle = factors.whirl * strength * strength;
    const sin = Math.sin(angle);
    const cos = Math.cos(angle);
    u = cos * x + sin * y + 0.5;
    v = cos * y - sin * x + 0.5;
  }
  if (enabledEffects & EFFECTS.fisheye.mask) {
    const x = (u - 0.5) / 0.5;
    const y = (v - 0.5) / 0.5;
    const length = Math.sqrt(x * x + y * y);
    // The exact centre stays put, as dividing by its zero length would give NaN.
    if (length > 0) {
      // Beyond length 1 the stretch is 1, so corners stay unchanged. With factor 2, length 0.5
      // shrinks to 0.25.
      const stretch = (Math.min(length, 1) ** factors.fisheye * Math.max(1, length)) / length;
      u = 0.5 + x * stretch * 0.5;
      v = 0.5 + y * stretch * 0.5;
    }
  }
  point[0] = u;
  point[1] = v;
}
