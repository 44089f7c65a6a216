/*
 * Checks which place a monitor gets on the stage, and how the layout reducer changes or refuses to
 * change its state. Cases are written as left, top, right and bottom numbers, which small helpers
 * turn into the rectangles that the reducer stores. Placement is tested on states built by hand,
 * while the reducer's memory of positions is tested by feeding each result into the next action.
 */
import { afterEach, describe, expect, it, vi } from "vitest";
import {
  addMonitorRect,
  getInitialPosition,
  type MonitorLayoutState,
  monitorLayoutInitialState,
  monitorLayoutReducer,
  moveMonitorRect,
  placesOnStage,
  removeMonitorRect,
  resizeMonitorRect,
} from "./monitor-layout.ts";

type Corners = [left: number, top: number, right: number, bottom: number];

const rect = ([left, top, right, bottom]: Corners) => ({
  upperStart: { x: left, y: top },
  lowerEnd: { x: right, y: bottom },
});
/**
 * Ids follow the order of the arguments, m0, m1 and so on, and later expectations rely on them.
 * Nothing is saved here, so a new monitor has to look for an open place.
 */
const showing = (...rects: Corners[]): MonitorLayoutState => ({
  monitors: Object.fromEntries(rects.map((corners, i) => [`m${i}`, rect(corners)])),
  savedMonitorPositions: {},
});

describe("the place of a new monitor", () => {
  it.each<[string, MonitorLayoutState, [number, number], Corners]>([
    ["the upper left corner", showing(), [100, 50], [5, 5, 105, 55]],
    ["below another one", showing([5, 5, 105, 55]), [100, 50], [5, 60, 105, 110]],
    ["beside a full column", showing([5, 5, 105, 295]), [100, 50], [155, 5, 255, 55]],
    [
      "on the stage, though others are left of it and above",
      showing([-190, 5, -60, 32], [5, -90, 75, -60]),
      [9, 9],
      [5, 5, 14, 14],
    ],
    ["the first place that shows a part of it when none fits", showing(), [395, 50], [5, 5, 400, 55]],
  ])("is %s", (_name, state, [width, height], expected) => {
    expect(getInitialPosition(state, "new", width, height)).toEqual(rect(expected));
  });

  it("is on a small stage, too", () => {
    const small = { width: 240, height: 180 };
    const column = showing([5, 5, 105, 140]);
    expect(getInitialPosition(column, "new", 80, 40, small)).toEqual(rect([155, 5, 235, 45]));
    // Nothing is open.
    const { upperStart } = getInitialPosition(showing([0, 0, 240, 180]), "new", 80, 40, small);
    // At least 40 units must stay in view in both directions: 240 - 40 = 200 and 180 - 40 = 140.
    expect([upperStart.x <= 200, upperStart.y <= 140]).toEqual([true, true]);
  });

  it("is the saved one, even over others", () => {
    const state = { ...showing([0, 0, 300, 300]), savedMonitorPositions: { new: { x: 10, y: 20 } } };
    expect(getInitialPosition(state, "new", 100, 50)).toEqual(rect([10, 20, 110, 70]));
  });
});

it("moves onto a smaller stage what it would cut off, but not what reached over the edge before", () => {
  const state = showing(
    [10, 10, 60, 60],
    [400, 250, 470, 350],
    [0, 90, 480, 190],
    [250, 10, 490, 60],
    [400, 10, 490, 60],
  );
  // m0 fits both stages and stays. m1 is 70 by 100, so it goes to 300 - 70 = 230 and 200 - 100 =
  // 100. m2 is wider than the new stage and is held at x 0. m3 already reached past 480 but still
  // shows left of 300, so it is left alone. m4 would vanish, and goes to 300 - 90 = 210.
  const places = placesOnStage(state, { width: 480, height: 360 }, { width: 300, height: 200 });
  expect(places).toEqual([
    { id: "m1", x: 230, y: 100 },
    { id: "m2", x: 0, y: 90 },
    { id: "m4", x: 210, y: 10 },
  ]);
});

describe("monitor rectangles", () => {
  afterEach(() => vi.restoreAllMocks());

  it("remember where a monitor was", () => {
    let state = monitorLayoutReducer(undefined, addMonitorRect("a", { x: 1, y: 2 }, { x: 11, y: 22 }, false));
    expect(state.savedMonitorPositions).toEqual({});
    state = monitorLayoutReducer(state, moveMonitorRect("a", 30, 40));
    state = monitorLayoutReducer(state, resizeMonitorRect("a", 5, 6));
    expect(state.monitors.a).toEqual(rect([30, 40, 35, 46]));
    // The very same object must come back, not just an equal one, when nothing moves.
    expect(monitorLayoutReducer(state, moveMonitorRect("a", 30, 40))).toBe(state);
    expect(monitorLayoutReducer(state, resizeMonitorRect("a", 5, 6))).toBe(state);
    state = monitorLayoutReducer(state, removeMonitorRect("a"));
    expect(state).toEqual({ monitors: {}, savedMonitorPositions: { a: { x: 30, y: 40 } } });
  });

  it.each([
    ["no width", addMonitorRect("new", { x: 5, y: 0 }, { x: 5, y: 10 }, true), "not formatted correctly"],
    ["no number", addMonitorRect("new", { x: Number.NaN, y: 0 }, { x: 5, y: 10 }, true), "not formatted correctly"],
    ["a known id", addMonitorRect("m0", { x: 0, y: 0 }, { x: 5, y: 5 }, true), "id m0 already exists"],
    ["an unknown id", moveMonitorRect("new", 1, 1), "id new does not exist"],
  ])("are refused with %s", (_name, action, reason) => {
    // Keeps the expected refusals out of the test output, and records them so that the reason can
    // be checked.
    const error = vi.spyOn(console, "error").mockImplementation(() => {});
    const state = showing([0, 0, 1, 1]);
    expect(monitorLayoutReducer(state, action)).toBe(state);
    expect(String(error.mock.calls[0])).toContain(reason);
    expect(monitorLayoutInitialState.monitors).toEqual({});
  });
});
