/*
 * Checks that colours survive the way into pen parameters and back, and that old hues and shades
 * mix to fixed bytes.
 */
import { expect, test } from "vitest";
import { hexToRgb } from "../../../util/colour.ts";
import { fromHueAndShade, fromRgb, toRgba } from "./colour.ts";

/**
 * Rounding hides the small errors of floating-point arithmetic; opacity is left out.
 */
const bytes = ([r, g, b]: readonly number[]) => [r!, g!, b!].map((channel) => Math.round(channel * 255));

test.each(["#ff0000", "#00ff00", "#0000ff", "#ffff00", "#2f6bff", "#808080", "#000000", "#ffffff", "#c0417a"])(
  "the colour %s comes back unchanged",
  (hex) => {
    const { r, g, b } = hexToRgb(hex)!;
    expect(bytes(toRgba(fromRgb({ r, g, b })))).toEqual([r, g, b]);
  },
);

// Shade 0 gives 255 * 10 / 60 = 42.5, right on the edge of rounding, so even reordered arithmetic
// may change the byte. Shade 200 folds back to 0.
test.each([
  ["pure red", 0, 50, [255, 0, 0]],
  ["pure green", 66.667, 50, [0, 255, 0]],
  ["dark red", 0, 0, [42, 0, 0]],
  ["light red", 0, 100, [255, 213, 213]],
  ["dark red again", 0, 200, [42, 0, 0]],
])("old projects mix %s", (_name, hue, shade, expected) => {
  expect(bytes(toRgba(fromHueAndShade(hue, shade)))).toEqual(expected);
});
