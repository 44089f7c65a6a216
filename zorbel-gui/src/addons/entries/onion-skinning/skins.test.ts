/*
 * Checks the two calculations behind the skins without a page: which neighbours show with which
 * opacity, and how a tint colours pixels. Costumes are bare names from a to e.
 */
import { expect, test } from "vitest";
import type { Costume } from "#runtime/model/records.ts";
import { chooseSkins, type OnionOptions, readTint, tintPixels } from "./skins.ts";

test.each([
  ["the one before", "c", {}, { b: 0.25 }],
  ["fading with distance", "d", { previous: 3 }, { a: 0.05, b: 0.15, c: 0.25 }],
  ["none that has faded away", "d", { previous: 3, opacityStep: 15 }, { b: 0.1, c: 0.25 }],
  [
    "on both sides, up to the ends",
    "b",
    { previous: 5, next: 5, opacityStep: 5 },
    { a: 0.25, c: 0.25, d: 0.2, e: 0.15 },
  ],
  ["nothing before the first", "a", { previous: 2 }, {}],
])("shows %s", (_, edited, changes, expected) => {
  const costumes = [..."abcde"].map((name) => ({ name }) as Costume);
  // Each case overrides only what it is about. With previous 3 and a step of 15 the opacities are
  // 25, 10 and -5 percent, so the farthest costume drops out.
  const options = { previous: 1, next: 0, opacity: 25, opacityStep: 10, ...changes } as OnionOptions;
  const current = costumes.find(({ name }) => name === edited)!;
  const skins = chooseSkins(costumes, current, options);
  expect(Object.fromEntries(skins.map(({ costume, opacity }) => [costume.name, opacity]))).toEqual(expected);
  // The names are in alphabetical order, so comparing them tells which side a costume is on.
  expect(skins.every(({ costume, isBefore }) => isBefore === costume.name < edited)).toBe(true);
});

test("a tint keeps light and dark apart, and what is transparent", () => {
  const pixels = new Uint8ClampedArray([255, 255, 255, 255, 0, 0, 0, 128, 9, 9, 9, 0]);
  tintPixels(pixels, readTint("#FF0030"));
  expect([...pixels]).toEqual([255, 0, 48, 255, 85, 0, 16, 128, 9, 9, 9, 0]);
});
