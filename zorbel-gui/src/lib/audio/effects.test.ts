/*
 * Checks that a speed change on an empty selection, here between samples two and three, returns
 * equal samples and selection.
 */
import { expect, it } from "vitest";
import { AudioEffects } from "./effects.ts";

it.each(["faster", "slower"] as const)("makes nothing %s where nothing is selected", async (name) => {
  const sound = { samples: new Float32Array([0.1, 0.2, 0.3, 0.4]), sampleRate: 22_050 };
  const selection = { start: 0.5, end: 0.5 };
  expect(await new AudioEffects(sound, name, selection).process()).toEqual({ ...sound, selection });
});
