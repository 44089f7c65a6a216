import { clamp, type Point, type Size } from "#widgets/geometry.ts";
import { action, slice } from "#widgets/slice.ts";
import { guiLog } from "../lib/log.ts";

/** In stage pixels from the upper left corner, y downwards. */
export interface MonitorRect {
  upperStart: Point;
  lowerEnd: Point;
}

export interface MonitorLayoutState {
  /** Rectangles of the monitors on show. */
  monitors: Record<string, MonitorRect>;
  /** Places that the user or the project chose. They outlive the monitor, so that it comes back where it was. */
  savedMonitorPositions: Record<string, Point>;
}

export const monitorLayoutInitialState: MonitorLayoutState = { monitors: {}, savedMonitorPositions: {} };

const PREFIX = "zorbel-gui/monitors/";

export const addMonitorRect = action(
  `${PREFIX}ADD_MONITOR_RECT`,
  (monitorId: string, upperStart: Point, lowerEnd: Point, savePosition: boolean) => ({
    monitorId,
    upperStart,
    lowerEnd,
    savePosition,
  }),
);
export const moveMonitorRect = action(
  `${PREFIX}MOVE_MONITOR_RECT`,
  (monitorId: string, newX: number, newY: number) => ({ monitorId, newX, newY }),
);
export const resizeMonitorRect = action(
  `${PREFIX}RESIZE_MONITOR_RECT`,
  (monitorId: string, newWidth: number, newHeight: number) => ({ monitorId, newWidth, newHeight }),
);
export const removeMonitorRect = action(`${PREFIX}REMOVE_MONITOR_RECT`, (monitorId: string) => ({ monitorId }));
export const resetMonitorLayout = action(`${PREFIX}RESET_MONITOR_LAYOUT`);

const isNumber = (value: unknown): value is number => typeof value === "number" && !Number.isNaN(value);

function refuse(state: MonitorLayoutState, reason: string): MonitorLayoutState {
  guiLog.error(reason);
  return state;
}
const missing = (state: MonitorLayoutState, action: string, id: string) =>
  refuse(state, `Can't ${action} monitor, monitor with id ${id} does not exist.`);
const malformed = (state: MonitorLayoutState) => refuse(state, "Monitor rectangle not formatted correctly");

export const monitorLayoutReducer = slice(monitorLayoutInitialState)
  .on(addMonitorRect, (state, { monitorId, upperStart, lowerEnd, savePosition }) => {
    if (Object.hasOwn(state.monitors, monitorId)) {
      return refuse(state, `Can't add monitor, monitor with id ${monitorId} already exists.`);
    }
    const corners = [upperStart?.x, upperStart?.y, lowerEnd?.x, lowerEnd?.y];
    if (!corners.every(isNumber) || upperStart.x >= lowerEnd.x || upperStart.y >= lowerEnd.y) return malformed(state);
    return {
      monitors: { ...state.monitors, [monitorId]: { upperStart, lowerEnd } },
      savedMonitorPositions: savePosition
        ? { ...state.savedMonitorPositions, [monitorId]: upperStart }
        : state.savedMonitorPositions,
    };
  })
  .on(moveMonitorRect, (state, { monitorId, newX, newY }) => {
    const rect = state.monitors[monitorId];
    if (!rect) return missing(state, "move", monitorId);
    if (!isNumber(newX) || !isNumber(newY)) return malformed(state);
    const { upperStart, lowerEnd } = rect;
    if (newX === upperStart.x && newY === upperStart.y) return state;
    const start = { x: newX, y: newY };
    const end = { x: newX + lowerEnd.x - upperStart.x, y: newY + lowerEnd.y - upperStart.y };
    return {
      monitors: { ...state.monitors, [monitorId]: { upperStart: start, lowerEnd: end } },
      savedMonitorPositions: { ...state.savedMonitorPositions, [monitorId]: start },
    };
  })
  .on(resizeMonitorRect, (state, { monitorId, newWidth, newHeight }) => {
    const rect = state.monitors[monitorId];
    if (!rect) return missing(state, "resize", monitorId);
    if (!isNumber(newWidth) || !isNumber(newHeight) || newWidth <= 0 || newHeight <= 0) return malformed(state);
    const { upperStart } = rect;
    const lowerEnd = { x: upperStart.x + newWidth, y: upperStart.y + newHeight };
    if (lowerEnd.x === rect.lowerEnd.x && lowerEnd.y === rect.lowerEnd.y) return state;
    return { ...state, monitors: { ...state.monitors, [monitorId]: { upperStart, lowerEnd } } };
  })
  .on(removeMonitorRect, (state, { monitorId }) => {
    if (!Object.hasOwn(state.monitors, monitorId)) return missing(state, "remove", monitorId);
    const { [monitorId]: _removed, ...monitors } = state.monitors;
    return { ...state, monitors };
  })
  .on(resetMonitorLayout, () => monitorLayoutInitialState);

/**
 * New places for the monitors that a stage of another size would cut off. What already reached over the edge of the old
 * stage was put there on purpose.
 */
export function placesOnStage({ monitors }: MonitorLayoutState, before: Size, after: Size): ({ id: string } & Point)[] {
  const fits = ({ upperStart, lowerEnd }: MonitorRect, { width, height }: Size) =>
    upperStart.x >= 0 && upperStart.y >= 0 && lowerEnd.x <= width && lowerEnd.y <= height;
  return Object.entries(monitors)
    .filter(([, rect]) => fits(rect, before) && !fits(rect, after))
    .map(([id, { upperStart, lowerEnd }]) => ({
      id,
      x: clamp(upperStart.x, 0, after.width - (lowerEnd.x - upperStart.x)),
      y: clamp(upperStart.y, 0, after.height - (lowerEnd.y - upperStart.y)),
    }));
}

const PADDING = 5;
const COLUMN_STEP = 50;
// Monitors are placed in the upper left part of the stage, where they hide little of the project.
const AREA = { width: 400, height: 300 };
const LEAST_VISIBLE = 40;

const ascending = (values: number[]) => [...new Set(values)].sort((a, b) => a - b);
const rectAt = (x: number, y: number, width: number, height: number): MonitorRect => ({
  upperStart: { x, y },
  lowerEnd: { x: x + width, y: y + height },
});
const overlap = (a: MonitorRect, b: MonitorRect) =>
  a.upperStart.x < b.lowerEnd.x &&
  b.upperStart.x < a.lowerEnd.x &&
  a.upperStart.y < b.lowerEnd.y &&
  b.upperStart.y < a.lowerEnd.y;

/** Where a new monitor goes: its saved place, else the first open one, column by column. */
export function getInitialPosition(
  { monitors, savedMonitorPositions }: MonitorLayoutState,
  monitorId: string,
  width: number,
  height: number,
): MonitorRect {
  const saved = savedMonitorPositions[monitorId];
  if (saved) return rectAt(saved.x, saved.y, width, height);

  const taken = Object.values(monitors);
  const columns = ascending([0, ...taken.map((rect) => COLUMN_STEP * Math.ceil(rect.lowerEnd.x / COLUMN_STEP))]);
  const rows = ascending([0, ...taken.map((rect) => Math.ceil(rect.lowerEnd.y))]);
  let fallback: MonitorRect | undefined;
  for (const x of columns) {
    for (const y of rows) {
      const withPadding = rectAt(x, y, width + 2 * PADDING, height + 2 * PADDING);
      if (taken.some((rect) => overlap(withPadding, rect))) continue;
      const placed = rectAt(x + PADDING, y + PADDING, width, height);
      if (withPadding.lowerEnd.x <= AREA.width && withPadding.lowerEnd.y <= AREA.height) return placed;
      if (x + LEAST_VISIBLE <= AREA.width && y + LEAST_VISIBLE <= AREA.height) fallback ??= placed;
    }
  }
  return fallback ?? rectAt(Math.ceil(200 * Math.random()), Math.ceil(260 * Math.random()), width, height);
}
