/*
 * Checks how proposed names are cleaned and how chosen paths get an extension.
 */
import { expect, test } from "vitest";
import { completeName, safeFileName } from "./save-dialog.ts";

// Each bird takes three bytes and a stem gets 200, so 66 fit and the 67th, cut after two bytes, is
// dropped.
test.each([
  ["My game.zb3", "My game.zb3"],
  ["../../.bashrc", ".._.._.bashrc"],
  ["C:\\x\\y", "C__x_y"],
  ["what? \u0000now", "what_ _now"],
  ["..", "_"],
  ["Lesson 1. Birds and trees", "Lesson 1. Birds and trees"],
  ["  .zb3", "_.zb3"],
  [`${"鸟".repeat(100)}.zb3`, `${"鸟".repeat(66)}.zb3`],
])("a proposed name %j becomes %j", (name, expected) => {
  expect(safeFileName(name)).toBe(expected);
});

// The last name has 255 bytes and fits alone; ".zb3" makes it 259, so the stem is shortened.
test.each([
  ["/a/game", "/a/game.zb3"],
  ["/a/race v1.2", "/a/race v1.2.zb3"],
  ["/a.b/game", "/a.b/game.zb3"],
  ["/a/dr.who", "/a/dr.who.zb3"],
  ["/a/Game.ZB3", "/a/Game.ZB3"],
  ["/a/game.zb2", "/a/game.zb2"],
  [`/a/${"鸟".repeat(85)}`, `/a/${"鸟".repeat(66)}.zb3`],
])("%s is saved as %s", (file, expected) => {
  expect(completeName(file, "zb3")).toBe(expected);
});
