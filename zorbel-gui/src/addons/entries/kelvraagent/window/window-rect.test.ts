/*
 * Checks how the window is placed and resized on a page of 1280 by 720.
 */
import { expect, test } from "vitest";
import { centred, defaultWindowRect, pulledBack, resized, smallestWindow } from "./window-rect.ts";

const page = { width: 1280, height: 720 };
const rect = { width: 800, height: 600, translateX: 240, translateY: 60 };

test("the window opens in the middle, and comes back onto a page that has become smaller", () => {
  expect(centred(defaultWindowRect, page)).toEqual(rect);
  // Across, 900 - 800 leaves room for 100. Down, the window is taller than the page, so it goes to
  // the top.
  expect(pulledBack(rect, { width: 900, height: 500 })).toEqual({ ...rect, translateX: 100, translateY: 0 });
});

// In the last case the left edge may stand no further right than 1280 - 400 = 880. The pointer is
// then 390 away, which is too narrow, so the width becomes 400.
test.each([
  ["anywhere", rect, { x: 700, y: 500 }, { ...rect, width: 460, height: 440 }],
  ["to the upper left", rect, { x: 0, y: 0 }, { ...rect, width: 400, height: 300 }],
  ["beyond the page", rect, { x: 2000, y: 2000 }, { ...rect, width: 1040, height: 660 }],
  [
    "after it was moved half out of the page",
    { ...rect, translateX: 1100 },
    { x: 1270, y: 500 },
    { width: 400, height: 440, translateX: 880, translateY: 60 },
  ],
])("its corner can be pulled %s", (_where, start, pointer, expected) => {
  expect(resized(start, pointer, page, smallestWindow)).toEqual(expected);
});
