/*
 * Checks how font families pass between the browser's form and the stored form, where quotes and
 * spacing must not make two families differ.
 */
import { expect, test } from "vitest";
import { isSameFamily, paintFontFamilies, toCssFamily, toStoredFamily } from "./fonts.ts";

// A family outside the offered list comes back just as told, quotes included.
test.each([
  ['"Noto Sans CJK SC", "PingFang SC", "Microsoft YaHei", sans-serif', paintFontFamilies.CHINESE],
  ['"Sans Serif"', "Sans Serif"],
  ['"Serif"', "Serif"],
  // The browser's own, and a name that would be none without its quotes.
  ["serif", "serif"],
  ['"Press Start 2P"', '"Press Start 2P"'],
])("a drawing with the family %s has %s", (told, stored) => {
  expect(toStoredFamily(told)).toBe(stored);
  expect(isSameFamily(told, stored)).toBe(true);
});

// Only a whole name `Serif` in that case gets quotes.
test.each([
  ["Serif", '"Serif"'],
  ['"Mine", Serif', '"Mine", "Serif"'],
  ["Sans Serif", "Sans Serif"],
  ["serif", "serif"],
])("the browser is told %s as %s", (family, css) => expect(toCssFamily(family)).toBe(css));
