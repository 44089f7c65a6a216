/*
 * Checks the colour helpers by value. Each row of the table calls its helper while the file loads,
 * so the tests only compare finished strings, and a helper that throws there stops the whole file.
 */
import { expect, test } from "vitest";
import {
  alphaBlend,
  brighten,
  legibleOn,
  makeHsv,
  multiply,
  normalizeHex,
  parseHex,
  recolorFilter,
  textColor,
} from "./color-utils.ts";

// Yellow #FFBF00 has a luma of about 188, which is 67 from white and so past the limit of 55: the
// white stays, though textColor alone would choose the dark text.
test.each([
  [textColor("#ffffff"), "#575e75"],
  [textColor("#000000"), "#ffffff"],
  [textColor("#828282", "black", "white", "#808080"), "black"],
  // Plain blocks have white texts on yellow, but nobody could read them on white.
  [legibleOn("#FFBF00", "#ffffff"), "#ffffff"],
  [legibleOn("#FFFFFF", "#ffffff"), "#575e75"],
  [legibleOn("#102030", "#000000"), "#ffffff"],
  [multiply("#808080", { a: 0.5 }), "#80808080"],
  [multiply("#808080", { r: 3, g: -1 }), "#ff0080ff"],
  [multiply("#FEF49C", { r: 0.7, g: 0.7, b: 0.7 }), "#b2ab6dff"],
  [brighten("#000000", { r: 0.5, g: 0.5, b: 0.5 }), "#808080ff"],
  [alphaBlend("#000000", "#ffffff80"), "#808080"],
  [makeHsv(120, 1, 1), "#00ff00"],
  [makeHsv("#777777", 1, 0.4), "#666666"],
  // Blue is largest, then red is largest with a hue below zero.
  [makeHsv("#8000ff", 1, 1), "#8000ff"],
  [makeHsv("#ff0080", "#ff0080", "#ff0080"), "#ff0080"],
  [normalizeHex("aBc"), "#aabbcc"],
  [normalizeHex("#AABBCC80"), "#aabbcc80"],
  [normalizeHex("#xyz"), "#000000"],
])("gives %s", (colour, expected) => {
  expect(colour).toBe(expected);
});

test("colours without their last two digits are opaque", () => {
  expect(parseHex("#ff0000").a).toBe(1);
  expect(parseHex("#ff000080").a).toBeCloseTo(0.502, 3);
});

test("the recolouring filter stands in double quotes and holds none", () => {
  // The group takes no double quote, so one inside the address makes the match null and the test
  // fails here.
  const address = /^url\("(data:image\/svg\+xml,[^"]+)#recolor"\)$/.exec(recolorFilter("#ff0033"))![1];
  expect(address).toContain("values='0 0 0 0 1 0 0 0 0 0 0 0 0 0 0.2 0 0 0 1 0'");
});
