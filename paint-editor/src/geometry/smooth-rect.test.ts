/*
 * Checks where the first corner ends on the top side and the next begins on the right one, for
 * boxes at the origin.
 */
import { expect, it } from "vitest";
import { smoothRectSegments } from "./smooth-rect.ts";

/** Size, radius, smoothing; where the straight sides end, and the length of the handles. */
it.each([
  [100, 100, 20, 0.75, 27.5, 18.28145],
  [100, 100, 20, 1, 30, 21.0684],
  [100, 60, 80, 1, 30, 21.0684],
  [100, 100, 20, 0, 20, 11.0456],
  [100, 100, 0, 1, 0, 0],
])("a box of %i by %i with radius %i and smoothing %f", (width, height, radius, smoothing, reach, length) => {
  const segments = smoothRectSegments({ left: 0, top: 0, right: width, bottom: height }, radius, smoothing);
  expect(segments).toHaveLength(8);
  const [[start, handleIn], , [corner]] = segments as [(typeof segments)[0], unknown, (typeof segments)[0]];
  // Radius 80 in the 60-high box shows the cap: min(80, 30) * 1.5 = 45, cut to 30.
  expect(start).toEqual([reach, 0]);
  expect(corner).toEqual([width, reach]);
  expect(handleIn[0]).toBeCloseTo(-length, 5);
});
