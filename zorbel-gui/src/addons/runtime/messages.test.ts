import { expect, test } from "vitest";
import { chooseLocale } from "./messages.ts";

test.each([
  ["pt-br", "pt"],
  ["ja-Hira", "ja"],
  ["zh-tw", "zh-tw"],
  ["en", "en"],
])("add-ons speak for %s the language %s", (locale, expected) => {
  expect(chooseLocale(locale, ["ja", "pt", "zh-cn", "zh-tw"])).toBe(expected);
});
