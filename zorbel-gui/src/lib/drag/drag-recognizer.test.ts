// @vitest-environment fresh-jsdom
import { expect, it, vi } from "vitest";
import { DragRecognizer } from "./drag-recognizer.ts";

/**
 * Plays mouse and touch gestures to a recognizer and compares the points it reports with those
 * expected. Each press goes straight to start, which puts its listeners on window, so the moves
 * and releases that follow are dispatched there. One test runs a path per device, the other mixes
 * two fingers.
 */
const mouse = (type: string, [x, y]: number[], button = 0) =>
  new MouseEvent(type, { clientX: x, clientY: y, button, cancelable: true });
/**
 * A plain event will do, since the recognizer tells touch from mouse by the presence of
 * changedTouches.
 */
const touch = (type: string, [x, y]: number[], identifier = 1) =>
  Object.assign(new Event(type, { cancelable: true }), { changedTouches: [{ clientX: x, clientY: y, identifier }] });

const devices = {
  mouse: { press: mouse("mousedown", [0, 0]), move: "mousemove", end: "mouseup", make: mouse },
  "right button": { press: mouse("mousedown", [0, 0], 2), move: "mousemove", end: "mouseup", make: mouse },
  finger: { press: touch("touchstart", [0, 0]), move: "touchmove", end: "touchend", make: touch },
  "finger on a row": { press: touch("touchstart", [0, 0]), move: "touchmove", end: "touchend", make: touch },
};

// With the limit of 70 degrees, [1, 10] lies at about 84 and scrolls; [8, 8] lies at 45 and drags,
// and stays a drag at [9, 40]. In a row the angle counts from the vertical, so [10, 1] scrolls.
it.each([
  ["mouse", [[2, 0]], []],
  ["mouse", [[0, 10]], [[0, 10]]],
  ["right button", [[10, 0]], []],
  // A finger that moves down scrolls, wherever it goes afterwards.
  ["finger", [[1, 10], [30, 10]], []], // biome-ignore format: one line each
  ["finger", [[8, 8], [9, 40]], [[8, 8], [9, 40]]], // biome-ignore format: one line each
  ["finger", [[-8, 8]], [[-8, 8]]],
  ["finger on a row", [[10, 1], [10, 40]], []], // biome-ignore format: one line each
  ["finger on a row", [[1, -10]], [[1, -10]]],
] as [keyof typeof devices, number[][], number[][]][])("%s over %j drags to %j", (device, path, drags) => {
  const { press, move, end, make } = devices[device];
  const onDrag = vi.fn();
  const recognizer = new DragRecognizer({ onDrag, isRow: () => device === "finger on a row" });
  recognizer.start(press as MouseEvent);
  const isTaken = path.map((point) => {
    const event = make(move, point);
    window.dispatchEvent(event);
    return event.defaultPrevented;
  });
  window.dispatchEvent(make(end, path.at(-1)!));
  // The release has taken the listeners away, so even this long move must not reach onDrag.
  window.dispatchEvent(make(move, [50, 0]));
  expect(onDrag.mock.calls.map(([{ x, y }]) => [x, y])).toEqual(drags);
  // Only then does the page not scroll.
  expect(isTaken.every(Boolean)).toBe(drags.length > 0);
});

it("follows the finger that presses, whatever others do", () => {
  const onDrag = vi.fn();
  new DragRecognizer({ onDrag }).start(touch("touchstart", [0, 0], 2) as unknown as TouchEvent);
  // Finger 1 neither moves nor ends the drag; once finger 2 lifts, its move to 30 goes unreported.
  for (const event of [
    touch("touchmove", [300, 0], 1),
    touch("touchmove", [10, 0], 2),
    touch("touchend", [300, 0], 1),
    touch("touchmove", [20, 0], 2),
    touch("touchend", [20, 0], 2),
    touch("touchmove", [30, 0], 2),
  ]) {
    window.dispatchEvent(event);
  }
  expect(onDrag.mock.calls.map(([{ x }]) => x)).toEqual([10, 20]);
});
