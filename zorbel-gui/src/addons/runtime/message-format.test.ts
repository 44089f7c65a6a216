/*
 * Parses and formats in one go, with plurals by locale, grouped numbers and malformed texts.
 */
import { expect, test } from "vitest";
import { formatMessage, parseMessage } from "./message-format.ts";

/**
 * The 1 is literal, the # is the number. Japanese has no "one" category, so 1 takes the other
 * branch and gives "1 blocks".
 */
const blocks = "{num, plural, one {1 block} other {# blocks} }";
const slavic = "{n, plural, one {# блок} few {# блока} many {# блоков} other {# блока}}";

test.each([
  ["Created clone of '{sprite}'.", { sprite: "Cat" }, "en", "Created clone of 'Cat'."],
  [blocks, { num: 1 }, "en", "1 block"],
  [blocks, { num: 1200 }, "en", "1,200 blocks"],
  [blocks, { num: 1 }, "ja", "1 blocks"],
  [slavic, { n: 3 }, "ru", "3 блока"],
  [slavic, { n: 5 }, "ru", "5 блоков"],
  ["{count, plural, other {{count} of {all}}} # %s", { count: 2, all: 3 }, "en", "2 of 3 # %s"],
  ["a { b } c\n", {}, "en", "a {b} c\n"],
  ["x {", {}, "en", "x {"],
] as const)("%j with %j in %s", (text, values, locale, expected) => {
  expect(formatMessage(parseMessage(text), values, locale)).toBe(expected);
});
