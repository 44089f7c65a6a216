import { expect, it } from "vitest";
import { indexAtPoint, inReadingOrder } from "./sorting.ts";

const box = (left: number, top: number) => ({ left, top, right: left + 10, bottom: top + 10 });
const list = { left: 0, top: 0, right: 100, bottom: 100 };
/** Three tiles in a row and one below, 10 apart. */
const tiles = [box(50, 10), box(10, 30), box(10, 10), box(30, 10)];

it.each([
  { point: [35, 15], ltr: 1, rtl: 1 },
  { point: [25, 15], ltr: null, rtl: null },
  { point: [35, 25], ltr: null, rtl: null },
  // Beside the tiles the list belongs to those at its rim.
  { point: [99, 2], ltr: 2, rtl: 0 },
  { point: [2, 2], ltr: 0, rtl: 2 },
  // Behind the last one, on the side where reading goes on.
  { point: [70, 90], ltr: 3, rtl: null },
  { point: [2, 90], ltr: 3, rtl: 3 },
  { point: [101, 15], ltr: null, rtl: null },
])("a drop at $point lands at $ltr, or $rtl from right to left", ({ point: [x, y], ltr, rtl }) => {
  const land = (isRtl: boolean) => indexAtPoint({ x: x!, y: y! }, list, inReadingOrder(tiles, isRtl), isRtl);
  expect([land(false), land(true)]).toEqual([ltr, rtl]);
});

it("an empty list has one place", () => {
  expect(indexAtPoint({ x: 5, y: 5 }, list, [], false)).toBe(0);
});
