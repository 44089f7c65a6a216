/*
 * Checks with plain numbers, without a workspace, how scripts are grouped into columns and where
 * they are then placed.
 */
import { expect, test } from "vitest";
import { columnsOf, placesIn } from "./columns.ts";

/** Scripts of 100 by 50. */
const scripts = (...places: [x: number, y: number][]) => places.map(([x, y]) => ({ x, y, width: 100, height: 50 }));

// The expected columns hold indices into the places given, so `[[1, 0]]` is one column with the
// second script on top.
test.each<[string, [number, number][], number[][]]>([
  [
    "near ones share a column, from top to bottom",
    [
      [0, 90],
      [200, 10],
    ],
    [[1, 0]],
  ],
  [
    "others have their own, from the side where scripts begin",
    [
      [300, 0],
      [0, 0],
    ],
    [[1], [0]],
  ],
  // After two scripts the first column stands at 100, so that 340 is still near.
  [
    "a column stands in the middle of its scripts",
    [
      [0, 0],
      [200, 1],
      [340, 2],
      [500, 3],
    ],
    [[0, 1, 2], [3]],
  ],
  [
    "the nearest one counts, and of two the first",
    [
      [0, 0],
      [400, 1],
      [200, 2],
    ],
    [[0, 2], [1]],
  ],
])("%s", (_, places, expected) => {
  const all = scripts(...places);
  // `indexOf` compares by identity, which works because the columns hold the given objects
  // themselves.
  expect(columnsOf(all).map((column) => column.map((script) => all.indexOf(script)))).toEqual(expected);
});

test("scripts stand below one another, and a chosen one gets room", () => {
  const [one, other, third] = scripts([0, 0], [0, 1], [900, 0]);
  const placesWith = (chosen?: typeof one) => placesIn([[one!, other!], [third!]], chosen).map(({ x, y }) => [x, y]);
  // The second script stands at 64 + 50 + 72 = 186, and the second column at 48 + 100 + 96 = 244.
  expect(placesWith()).toEqual([
    [48, 64],
    [48, 186],
    [244, 64],
  ]);
  // With room to grow these become 64 + 50 + 480 = 594 and 48 + 100 + 380 + 96 = 624.
  expect(placesWith(one)).toEqual([
    [48, 64],
    [48, 594],
    [624, 64],
  ]);
});
