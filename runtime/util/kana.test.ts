/*
 * Only `ja-Hira` turns kanji into kana; `ja` returns the text unchanged.
 */
import { expect, test } from "vitest";
import { inKana } from "./kana.ts";

// The last digit decides: ぷん after 3 or 10, ふん after 25.
test.each([
  ["3 分前", "3 ぷん まえ"],
  ["25 分前", "25 ふん まえ"],
  ["2 時間前", "2 じかん まえ"],
  ["一昨日", "おととい"],
  ["10ふんごと", "10ぷんごと"],
])("%s is read %s", (kanji, kana) => {
  expect(inKana("ja-Hira", kanji)).toBe(kana);
  expect(inKana("ja", kanji)).toBe(kanji);
});
