/*
 * Checks outlines by following their path commands to the point where the pen stops. One table
 * tests that a notch covers the same width there and back, the other that a loop keeps its shape
 * with small to huge corners.
 */
import { expect, test } from "vitest";
import { defaultGeometry } from "./geometry.ts";
import { type BlockOutline, blockPath, notchPath } from "./outline.ts";

/** Where a path ends, and whether all its numbers are numbers. */
function endOf(path: string): [number, number] {
  let [x, y] = [0, 0];
  for (const [, letter, rest] of path.matchAll(/([a-zA-Z])([^a-zA-Z]*)/g)) {
    const n = rest
      .split(/[\s,]+/)
      .filter(Boolean)
      .map(Number);
    expect(n.every(Number.isFinite), path).toBe(true);
    // Upper-case letters set the position, lower-case ones add to it. Of curves, arcs and slanted
    // lines only the last two numbers count, which are their end. `z` is passed over, so the
    // result is the point before the closing line.
    if (letter === "M") [x, y] = n;
    else if (letter === "H") [x] = n;
    else if (letter === "V") [y] = n;
    else if (letter === "h") x += n[0];
    else if (letter === "v") y += n[0];
    else if (letter !== "z") [x, y] = [x + n[n.length - 2], y + n[n.length - 1]];
  }
  return [x, y];
}

test.each([
  [32, 8],
  [22.4, 0],
  [22.4, 5.6],
  [10, 12],
])("a notch %s wide and %s high fits into its counterpart", (NOTCH_WIDTH, NOTCH_HEIGHT) => {
  const geometry = { ...defaultGeometry, NOTCH_WIDTH, NOTCH_HEIGHT };
  const [there, back] = [endOf(notchPath(geometry, 1)), endOf(notchPath(geometry, -1))];
  expect(there[0]).toBeCloseTo(NOTCH_WIDTH);
  expect(there[1]).toBeCloseTo(0);
  expect(back[0]).toBeCloseTo(-NOTCH_WIDTH);
});

test.each([4, 12, 60])(
  "with corners of %s the outline of a loop is closed and stays inside its box",
  (CORNER_RADIUS) => {
    const band = { top: 0, height: 34, mouth: false, filled: false, closed: false };
    const block: BlockOutline = {
      width: 120,
      height: 74,
      hat: "none",
      previous: true,
      next: true,
      joinedAbove: false,
      joinedBelow: false,
      mouthX: 16,
      bands: [band, { ...band, top: 34, height: 17, mouth: true }, { ...band, top: 51, height: 23 }],
    };
    const path = blockPath({ ...defaultGeometry, CORNER_RADIUS }, block);
    const [, startY] = /^M0,([\d.]+)/.exec(path)!;
    const [x, y] = endOf(path);
    expect(x).toBeCloseTo(0);
    // Each band caps its own corners. With 60 the path starts at 34 / 2 = 17 and ends at 74 - 23 /
    // 2 = 62.5, so the closing line runs upwards.
    expect(y).toBeGreaterThanOrEqual(Number(startY));
    const across = [...path.matchAll(/H([-\d.]+)/g)].map(([, value]) => Number(value));
    expect(Math.min(...across)).toBeGreaterThanOrEqual(0);
    expect(Math.max(...across)).toBeLessThanOrEqual(block.width);
  },
);
