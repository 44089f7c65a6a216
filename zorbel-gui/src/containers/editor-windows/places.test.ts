/*
 * Checks the arithmetic that places windows on a desktop: where they stand at first, where another
 * editor opens, how an arrangement adapts to a new desktop or stage size, and what dragging and
 * sizing give. The tests pass plain rectangles in and compare the exact pixels that come back,
 * sharing nothing but the constants below. Many expected numbers follow from the gap of 8, the
 * header of 26 and the size limits in places.ts, so changing one of those shifts several tables at
 * once.
 */
import { expect, test } from "vitest";
import {
  coveredEnd,
  EDITOR,
  firstPlaces,
  followPointer,
  nextPlace,
  type Place,
  refit,
  SPRITES,
  STAGE,
  withinReach,
} from "./places.ts";

const place = (x: number, y: number, width: number, height: number): Place => ({ x, y, width, height });
const stage = { width: 484, height: 434 };
/**
 * High enough to show the stage whole: 752 - 252 - 24 leaves 476 for a window of 434.
 */
const desktop = { width: 1280, height: 752 };

test.each([
  ["left to right", desktop, false, [788, 8], [788, 450, 294], [8, 772]],
  ["right to left", desktop, true, [8, 8], [8, 450, 294], [500, 772]],
  // The stage is shown smaller before it covers the sprites, and both lie over each other before they are out of view.
  ["a laptop", { width: 1366, height: 645 }, false, [874, 8], [874, 385, 252], [8, 858]],
  ["a low window", { width: 1024, height: 400 }, false, [532, 8], [532, 181, 211], [8, 516]],
])("at first the stage stands over the sprites beside the scripts: %s", (_, size, isRtl, onTop, below, beside) => {
  // On the laptop 645 - 252 - 24 leaves the stage 369, so the sprites begin at 369 + 16 = 385. In
  // the low window the stage keeps its least 200, and the sprites begin at 400 - 8 - 211 = 181,
  // above its lower edge at 208.
  const first = firstPlaces(size, stage, isRtl);
  expect([first[STAGE].x, first[STAGE].y]).toEqual(onTop);
  expect([first[SPRITES].x, first[SPRITES].y, first[SPRITES].height]).toEqual(below);
  expect([first[EDITOR].x, first[EDITOR].width]).toEqual(beside);
});

test("more windows open in steps that start again after six", () => {
  const first = place(8, 8, 772, 736);
  // From right to left the right edge moves in by 24 and the width shrinks by as much, so x stays
  // 8.
  expect(nextPlace(first, [first], true)).toEqual(place(8, 34, 748, 710));
  const open = [first];
  while (open.length < 7) open.push(nextPlace(first, open, false));
  expect([open[1], open[5], open[6]]).toEqual([place(32, 34, 748, 710), place(128, 138, 652, 606), first]);
  // The second of three was closed; then the first, and the next one does not become smaller each time.
  expect(nextPlace(first, [open[0], open[2]], false)).toEqual(open[3]);
  // The last step is taken, so the count wraps to the first although only one window is open.
  expect(nextPlace(first, [open[5]], false)).toEqual(first);
  // This window stands on none of the usual steps, so the steps begin at its own place.
  expect(nextPlace(first, [place(300, 100, 400, 300)], false)).toEqual(place(324, 126, 376, 274));
});

test("an arrangement fits a desktop of another size, and is the same again when the old size is back", () => {
  // Two editors side by side replace the single one, with the usual gap of 8 between them.
  const { [EDITOR]: editor, ...fixed } = firstPlaces(desktop, stage, false);
  const places: Record<string, Place> = {
    ...fixed,
    left: { ...editor, width: 382 },
    right: { ...editor, x: 398, width: 382 },
  };
  // The room between x 8 and 780 grows from 772 to 1412, and both editors stretch by that ratio:
  // the left one's end goes from 390 to 707. Edges are rounded rather than widths, which keeps
  // neighbours aligned.
  const large = refit({ desktop, places }, { width: 1920, height: 1032 });
  expect(large).toEqual({
    [STAGE]: { ...places[STAGE], x: 1428 },
    [SPRITES]: { ...places[SPRITES], x: 1428, height: 574 },
    left: place(8, 8, 699, 1016),
    right: place(721, 8, 699, 1016),
  });
  expect(refit({ desktop, places }, desktop)).toEqual(places);

  // The column of a smaller stage becomes narrower, and the sprites move up.
  const small = refit({ desktop, places, stage }, desktop, { width: 244, height: 254 });
  expect(small).toEqual({
    [STAGE]: place(1028, 8, 244, 254),
    [SPRITES]: place(1028, 270, 244, 474),
    left: place(8, 8, 501, 736),
    right: place(519, 8, 501, 736),
  });

  // Stretching would leave the left editor 65 wide, so its least width of 320 applies.
  const half = refit({ desktop, places }, { width: 640, height: 752 });
  expect([half[STAGE].x, half[SPRITES].x, half.left.width]).toEqual([148, 148, 320]);

  // What the user has moved partly out comes back when there is less room.
  const out = { ...places, [SPRITES]: place(1100, 600, 471, 252), left: place(-100, 8, 500, 400) };
  const back = refit({ desktop, places: out }, { width: 1000, height: 700 });
  expect([back[SPRITES], back.left.x]).toEqual([place(529, 489, 471, 211), 0]);
  expect(refit({ desktop, places: out }, { width: 1300, height: 752 }).left.x).toBe(-100);
});

test.each([
  ["beside it", place(0, 0, 700, 752), false, 0],
  ["over its end", place(0, 0, 1280, 752), false, 492],
  ["over its end where that is left", place(500, 0, 780, 752), true, 0],
  ["over nearly all of it", place(700, 0, 580, 752), false, 0],
  ["only over its content", place(0, -40, 1280, 752), false, 0],
  ["at the edge of the desktop, beyond which the header ends", place(600, 0, 900, 752), false, 712],
  ["elsewhere, while the header ends beyond the edge", place(600, 500, 900, 252), false, 220],
])("the buttons of a header stand clear of a window that lies %s", (_, below, isRtl, expected) => {
  // Ends are measured from the header's end inwards: the window above covers 8 to 492 of a header
  // 1280 wide. With a width of 580, 492 would leave less than the 140 kept to take hold of, so the
  // result is 0.
  expect(coveredEnd(below, [place(788, 8, 484, 434)], desktop, isRtl)).toBe(expected);
});

test.each([
  ["a whole one becomes as small as the stage", [484, 434], [244, 254], [244, 254]],
  ["one with room around the stage keeps it", [584, 464], [244, 254], [344, 284]],
  ["one that shows the stage smaller does not shrink twice", [300, 300], [244, 254], [244, 254]],
  ["nor does it grow beyond the desktop", [484, 434], [1924, 1154], [1280, 752]],
] as const)("the stage's window when the stage gets another size: %s", (_, [width, height], next, expected) => {
  const places = { ...firstPlaces(desktop, stage, false), [STAGE]: place(8, 8, width, height) };
  // A window of 300 is narrower than the former 484, so it is scaled, to 151, but not below the
  // smaller of its own width and the new stage's, 244.
  const { [STAGE]: after } = refit({ desktop, places, stage }, desktop, { width: next[0], height: next[1] });
  expect([after.width, after.height]).toEqual(expected);
});

test.each([
  ["to the left", place(-900, 40, 600, 400), place(-460, 40, 600, 400)],
  ["to the right", place(2000, 40, 600, 400), place(1140, 40, 600, 400)],
  ["above the edge", place(40, -90, 600, 400), place(40, 0, 600, 400)],
  ["below the edge", place(40, 900, 600, 400), place(40, 726, 600, 400)],
  ["narrow", place(-500, 40, 80, 400), place(0, 40, 80, 400)],
])("a piece of the header stays within reach: %s", (_, moved, reached) => {
  // 140 pixels of the header must remain, so x may go down to 140 - 600 = -460; a window only 80
  // wide must stay whole.
  expect(withinReach(moved, desktop)).toEqual(reached);
});

test.each([
  ["follows the pointer", "editor-1", "all", [100, 60], place(200, 160, 400, 300)],
  ["snaps beside another window", "editor-1", "all", [287, 60], place(392, 160, 400, 300)],
  ["snaps to the edge of the desktop", "editor-1", "all", [100, -97], place(200, 8, 400, 300)],
  ["keeps a header within reach", "editor-1", "all", [-900, 60], place(-260, 160, 400, 300)],
  ["is sized at its edges", "editor-1", { right: true, bottom: true }, [50, 60], place(100, 100, 450, 360)],
  ["is sized at one edge only", "editor-1", { bottom: true }, [50, 60], place(100, 100, 400, 360)],
  ["snaps an edge that is sized", "editor-1", { right: true }, [295, 0], place(100, 100, 692, 300)],
  ["has a least size", "editor-1", { right: true, bottom: true }, [-390, -290], place(100, 100, 320, 200)],
  ["has a largest size", SPRITES, { right: true, bottom: true }, [290, 800], place(100, 100, 600, 800)],
] as const)("a window that is dragged or sized %s", (_, id, edges, [x, y], expected) => {
  const others = [place(800, 300, 300, 200)];
  // Snapping reaches 8 pixels: moved by 287, the right edge is at 787 and jumps to 792, a gap
  // before the other window at 800. Limits apply after snapping, so they have the last word.
  expect(followPointer(id, place(100, 100, 400, 300), edges, { x, y }, others, desktop)).toEqual(expected);
});

test("a window that is larger than its kind may become does not jump when it is sized", () => {
  const large = place(8, 8, 1136, 700);
  const sized = (x: number) =>
    followPointer(STAGE, large, { right: true }, { x, y: 0 }, [], { width: 1920, height: 1000 });
  // The usual limit is 964, but the starting width of 1136 raises it for this gesture: shrinking
  // works at once, growing does nothing.
  expect([sized(-20).width, sized(20).width]).toEqual([1116, 1136]);
});
