/*
 * Checks the size on a stage of 480 by 360 that the fittings give to wide, tall, small and extreme
 * pictures.
 */
import { expect, test } from "vitest";
import { fittedSize } from "./hd-image.ts";

// Worked cases: "fit" on 1000 by 2 gives a height of floor(480 / 500) = 0, which is raised to 1;
// "fill" on 300 by 200 gives 1.5 * 360 = 540 for the width.
test.each([
  ["fit", [1920, 1080], [480, 270]],
  ["fill", [1920, 1080], [640, 360]],
  ["full", [1920, 1080], [1920, 1080]],
  ["fit", [300, 200], [300, 200]],
  ["fill", [300, 200], [540, 360]],
  ["fit", [2000, 500], [480, 120]],
  ["fit", [500, 2000], [90, 360]],
  ["fit", [1000, 2], [480, 1]],
  ["fill", [500, 2000], [480, 1920]],
] as const)("%s: %j pixels take %j of the stage", (fitting, [width, height], expected) => {
  // fittedSize builds its result with the width first, so the values line up with the expected
  // pair.
  expect(Object.values(fittedSize({ width, height }, fitting))).toEqual(expected);
});
