/*
 * Checks when a moving view meets boxes around it, in frames, with infinity where it passes by.
 */
import { expect, test } from "vitest";
import { Approach, type Box } from "./approach.ts";

const box = (left: number, top: number): Box => ({ left, top, right: left + 100, bottom: top + 100 });

test.each([
  ["in view", box(50, 50), 0],
  ["to the right, where the view goes", box(150, 0), 5],
  ["below, farther in the direction in which it goes faster", box(120, 300), 10],
  ["to the right, but above when it gets there", box(200, 0), Number.POSITIVE_INFINITY],
  ["behind", box(-150, 0), Number.POSITIVE_INFINITY],
  ["above, while the view goes down", box(0, -150), Number.POSITIVE_INFINITY],
])("a view that moves right and down knows when it gets to what lies %s", (_, place, frames) => {
  const approach = new Approach();
  approach.follow(box(-10, -20), false);
  approach.follow(box(0, 0), true);
  // A frame without movement keeps the last way, 10 right and 20 down, so box(150, 0) is met after
  // (150 - 100) / 10 = 5 frames.
  approach.follow(box(0, 0), true);
  expect(approach.framesUntil(place)).toBe(frames);
});
