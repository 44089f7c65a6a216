import { expect, test } from "vitest";
import { placeAfterKey } from "./move-in-rows.ts";

// Two rows: 0 1 2 and 3 4, from right to left in Arabic. 1 and 4 have risen a little.
const boxAt = (left: number, top: number) => ({ left, top, right: left + 60, bottom: top + 60 });
const rows = (...lefts: number[]) => lefts.map((left, i) => boxAt(left, (i < 3 ? 0 : 70) - (i % 3 === 1 ? 1 : 0)));
const ltr = rows(0, 70, 140, 0, 70);
const rtl = rows(140, 70, 0, 140, 70);

test.each([
  ["ArrowRight", 2, 3, 1],
  ["ArrowLeft", 0, 0, 1],
  ["ArrowRight", 4, 4, 3],
  ["ArrowDown", 1, 4, 4],
  // The lower row ends before.
  ["ArrowDown", 2, 4, 4],
  ["ArrowDown", 3, 3, 3],
  ["ArrowUp", 4, 1, 1],
  ["End", 1, 4, 4],
  ["a", 1, undefined, undefined],
])("%s leads from box %i to %s, in Arabic to %s", (key, from, to, toInArabic) => {
  expect([placeAfterKey(key, from, ltr, false), placeAfterKey(key, from, rtl, true)]).toEqual([to, toInArabic]);
});
