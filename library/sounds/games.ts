/*
 * Maps sound names to functions that render old-game effects with jsfxr when called. While a
 * preset is built and rendered, Math.random is swapped for a seeded generator, so preset and seed
 * together pick the sound: Coin and Coin High differ only in seeds 6 and 10.
 */
import { jsfxr } from "jsfxr";
import { random, type Signal } from "./signal.ts";

type Preset = "pickupCoin" | "laserShoot" | "explosion" | "powerUp" | "hitHurt" | "jump" | "blipSelect";

/** A sound of the generator for old games. It throws dice; the seed says how they fall. */
function retro(preset: Preset, seed: number): Signal {
  const { random: real } = Math;
  Math.random = random(seed + 100);
  for (let i = 0; i < 5; i++) Math.random();
  try {
    const sound = jsfxr.sfxr.generate(preset, { sample_size: 16, sound_vol: 0.25 });
    return Float32Array.from(new jsfxr.SoundEffect(sound).getRawBuffer().normalized);
  } finally {
    // Math.random is shared by the whole program, so it is put back even if jsfxr throws.
    Math.random = real;
  }
}

export const gameSounds: Record<string, () => Signal> = {
  Blip: () => retro("blipSelect", 10),
  Coin: () => retro("pickupCoin", 6),
  "Coin High": () => retro("pickupCoin", 10),
  Hit: () => retro("hitHurt", 7),
  Hurt: () => retro("hitHurt", 6),
  Jump: () => retro("jump", 10),
  "Jump High": () => retro("jump", 6),
  Laser: () => retro("laserShoot", 6),
  "Laser Low": () => retro("laserShoot", 9),
  "Laser Burst": () => retro("laserShoot", 7),
  "Level Up": () => retro("powerUp", 6),
  "Power Up": () => retro("powerUp", 7),
  "Retro Explosion": () => retro("explosion", 6),
  Select: () => retro("blipSelect", 6),
};
