/*
 * Checks how far the art board grows around a picture's rotation centre, and whether the picture
 * still reaches beyond that same board.
 */
import { expect, test } from "vitest";
import type { Costume } from "#runtime/model/records.ts";
import { artBoardSize, reachesBeyond } from "./art-board-size.ts";

const stage = { width: 480, height: 360 };

// In the second row the far edge lies 20 + 990 = 1010 pixels from the centre; doubled for both
// sides and divided by resolution 2, the width stays 1010. The 9000 row exceeds the pixel limit,
// so the stage's size comes back.
test.each<[string, string, size: [number, number], centre: [number, number], resolution: number, string, boolean]>([
  ["as large as the stage", "png", [960, 720], [480, 360], 2, "480x360", false],
  ["small and far from its centre", "png", [20, 20], [-990, 10], 2, "1010x360", false],
  ["of an old project", "jpg", [300, 100], [0, 50], 1, "600x360", false],
  ["larger than can be drawn on", "png", [9000, 9000], [4500, 4500], 2, "480x360", true],
  ["a drawing", "svg", [900, 900], [0, 0], 1, "480x360", false],
])("the art board for a picture that is %s", (_, dataFormat, size, [x, y], bitmapResolution, expected, isCut) => {
  const costume = { dataFormat, size, rotationCenterX: x, rotationCenterY: y, bitmapResolution } as Costume;
  const board = artBoardSize(costume, stage);
  expect(`${board.width}x${board.height}`).toBe(expected);
  expect(reachesBeyond(costume, board)).toBe(isCut);
});
