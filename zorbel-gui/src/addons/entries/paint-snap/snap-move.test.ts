/*
 * Tests the search for a snap by itself, with plain boxes and no editor. Each row names the points
 * that snap, the targets, how far the pointer has led and the offset expected, or null for no
 * snap.
 */
import { expect, test } from "vitest";
import { type SnapFrom, type SnapTo, snapFromNames, snapToNames } from "./options.ts";
import { moveTargets, snapMove } from "./snap-move.ts";

const page = { left: 0, top: 0, right: 960, bottom: 720 };
const selection = { left: 100, top: 100, right: 140, bottom: 120 };
const other = { left: 300, top: 300, right: 400, bottom: 360 };

const choose = (names: readonly string[], on: readonly string[]) =>
  Object.fromEntries(names.map((name) => [name, on.includes(name)]));

// The tolerance is 10 in each direction and has to be undercut. The selection's middle (120, 110)
// led by (350, 250) is exactly 10 from the page's center, so nothing is found. Led by (351, 259)
// it is 9 away both ways and snaps, though the straight distance is about 12.7.
test.each([
  ["the corners of the page", ["boxCorners"], ["pageCorners"], [-95, 592], [-100, 600]],
  ["a corner, and not the nearer edge", ["boxCorners"], ["objectCorners", "objectEdges"], [209, 208], [200, 200]],
  ["the nearer one of two corners", ["boxCorners"], ["objectCorners"], [159, 181], [160, 180]],
  ["an edge beyond its end", ["boxEdgeMids"], ["objectEdges"], [155, 182], [160, 190]],
  ["a middle anywhere", ["boxCenter"], ["objectMidlines"], [-60, 225], [-60, 220]],
  ["nothing as far away as the tolerance", ["boxCenter"], ["pageCenter"], [350, 250], null],
  ["what is near in both directions, though farther in all", ["boxCenter"], ["pageCenter"], [351, 259], [360, 250]],
  ["nothing without points that snap", [], snapToNames, [360, 250], null],
] as const)("snaps to %s", (_what, from, to, [x, y], offset) => {
  const surroundings = { page, objects: [{ item: "other", bounds: other }] };
  const targets = moveTargets(surroundings, choose(snapToNames, to) as SnapTo);
  const found = snapMove(selection, { x, y }, targets, choose(snapFromNames, from) as SnapFrom, 10);
  expect(found && [found.offset.x, found.offset.y]).toEqual(offset);
});
