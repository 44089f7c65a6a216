/*
 * Pins down which notations give a colour: an alpha of 0.5 becomes 80, as 127.5 rounds up to 128,
 * and spaces after a comma are refused.
 */
import { expect, test } from "vitest";
import { normalizeColor } from "./normalize-color.ts";

test.each([
  ["#ff00aa", "#FF00AA"],
  ["#ff00aa80ff", "#FF00AA80"],
  ["rgb(255,0,10)", "#FF000A"],
  ["rgb(255 ,0 ,10)", "#FF000A"],
  ["rgba(1,2,3,0.5)", "#01020380"],
  ["rgb(255, 0, 10)", undefined],
  ["red", undefined],
])("%s becomes %s", (color, normalized) => expect(normalizeColor(color)).toBe(normalized));
