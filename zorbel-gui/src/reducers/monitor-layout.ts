/*
 * Keeps the rectangle of each monitor on show, together with the positions that monitors should
 * return to. Actions pass through a reducer that checks them first: a bad one is logged and gives
 * back the same state object, a good one gives a new state without altering the old. Moving a
 * monitor also saves its new position, and removing it leaves that position behind. A monitor that
 * appears later asks for its starting rectangle, which comes from the saved position if there is
 * one. A separate function works out which monitors have to move when the stage changes size, and
 * leaves it to the caller to apply the result.
 */
import { findOpenPlace, type MonitorRect, rectAt } from "#runtime/stage/monitors/placing.ts";
import { clamp, type Point, type Size } from "#widgets/geometry.ts";
import { action, slice } from "#widgets/slice.ts";
import { guiLog } from "../lib/log.ts";
import { defaultStageSize } from "./custom-stage-size.ts";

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
/**
 * Forgets the saved positions too, unlike the removal of single monitors.
 */
export const resetMonitorLayout = action(`${PREFIX}RESET_MONITOR_LAYOUT`);

/**
 * NaN has the type number, and every comparison with it is false, so it would slip through the
 * checks of order and size below.
 */
const isNumber = (value: unknown): value is number => typeof value === "number" && !Number.isNaN(value);

function refuse(state: MonitorLayoutState, reason: string): MonitorLayoutState {
  // The unchanged object tells callers that compare by reference that nothing happened.
  guiLog.error(reason);
  return state;
}
/** The ids come from projects, which may call a variable "constructor". */
const own = <Value>(table: Record<string, Value>, id: string): Value | undefined =>
  Object.hasOwn(table, id) ? table[id] : undefined;

const missing = (state: MonitorLayoutState, action: string, id: string) =>
  refuse(state, `Can't ${action} monitor, monitor with id ${id} does not exist.`);
const malformed = (state: MonitorLayoutState) => refuse(state, "Monitor rectangle not formatted correctly");

export const monitorLayoutReducer = slice(monitorLayoutInitialState)
  .on(addMonitorRect, (state, { monitorId, upperStart, lowerEnd, savePosition }) => {
    if (Object.hasOwn(state.monitors, monitorId)) {
      return refuse(state, `Can't add monitor, monitor with id ${monitorId} already exists.`);
    }
    // A missing corner gives undefined here, which the number check turns down, where a plain
    // property access would throw.
    const corners = [upperStart?.x, upperStart?.y, lowerEnd?.x, lowerEnd?.y];
    // The number check has to come first, because the comparisons after it read the corners
    // without a guard. Equal edges are refused as well: a rectangle from x 5 to x 5 has no width.
    if (!corners.every(isNumber) || upperStart.x >= lowerEnd.x || upperStart.y >= lowerEnd.y) return malformed(state);
    return {
      monitors: { ...state.monitors, [monitorId]: { upperStart, lowerEnd } },
      savedMonitorPositions: savePosition
        ? { ...state.savedMonitorPositions, [monitorId]: upperStart }
        : state.savedMonitorPositions,
    };
  })
  .on(moveMonitorRect, (state, { monitorId, newX, newY }) => {
    const rect = own(state.monitors, monitorId);
    if (!rect) return missing(state, "move", monitorId);
    if (!isNumber(newX) || !isNumber(newY)) return malformed(state);
    const { upperStart, lowerEnd } = rect;
    // Returns before anything is saved, so a move to the place where the monitor already is does
    // not record that place.
    if (newX === upperStart.x && newY === upperStart.y) return state;
    const start = { x: newX, y: newY };
    // Shifts the lower end by as much as the upper start, so the size stays: (1, 2) to (11, 22)
    // moved to (30, 40) ends at (40, 60).
    const end = { x: newX + lowerEnd.x - upperStart.x, y: newY + lowerEnd.y - upperStart.y };
    return {
      monitors: { ...state.monitors, [monitorId]: { upperStart: start, lowerEnd: end } },
      savedMonitorPositions: { ...state.savedMonitorPositions, [monitorId]: start },
    };
  })
  .on(resizeMonitorRect, (state, { monitorId, newWidth, newHeight }) => {
    const rect = own(state.monitors, monitorId);
    if (!rect) return missing(state, "resize", monitorId);
    if (!isNumber(newWidth) || !isNumber(newHeight) || newWidth <= 0 || newHeight <= 0) return malformed(state);
    const { upperStart } = rect;
    // The upper start stays fixed while the size changes, which is why the saved position needs no
    // update.
    const lowerEnd = { x: upperStart.x + newWidth, y: upperStart.y + newHeight };
    if (lowerEnd.x === rect.lowerEnd.x && lowerEnd.y === rect.lowerEnd.y) return state;
    return { ...state, monitors: { ...state.monitors, [monitorId]: { upperStart, lowerEnd } } };
  })
  .on(removeMonitorRect, (state, { monitorId }) => {
    if (!Object.hasOwn(state.monitors, monitorId)) return missing(state, "remove", monitorId);
    // Copies all entries but the removed one, so that the old state keeps its own table.
    const { [monitorId]: _removed, ...monitors } = state.monitors;
    return { ...state, monitors };
  })
  .on(resetMonitorLayout, () => monitorLayoutInitialState);

/**
 * New places for the monitors that a stage of another size would cut off. What already reached over the edge of the old
 * stage was put there on purpose, and only moves where nothing of it would be left to see.
 */
export function placesOnStage(
  { monitors }: Pick<MonitorLayoutState, "monitors">,
  before: Size,
  after: Size,
): ({ id: string } & Point)[] {
  // Touching the edge still counts as fitting: a right side at 480 fits a stage 480 wide.
  const fits = ({ upperStart, lowerEnd }: MonitorRect, { width, height }: Size) =>
    upperStart.x >= 0 && upperStart.y >= 0 && lowerEnd.x <= width && lowerEnd.y <= height;
  // Here the comparisons are strict, as a monitor that begins exactly at the right edge shows
  // nothing.
  const shows = ({ upperStart, lowerEnd }: MonitorRect, { width, height }: Size) =>
    upperStart.x < width && upperStart.y < height && lowerEnd.x > 0 && lowerEnd.y > 0;
  return Object.entries(monitors)
    .filter(([, rect]) => (fits(rect, before) ? !fits(rect, after) : shows(rect, before) && !shows(rect, after)))
    .map(([id, { upperStart, lowerEnd }]) => ({
      id,
      x: clamp(upperStart.x, 0, after.width - (lowerEnd.x - upperStart.x)),
      y: clamp(upperStart.y, 0, after.height - (lowerEnd.y - upperStart.y)),
    }));
}

/** Where a new monitor goes: its saved place, else the first open one. */
export function getInitialPosition(
  { monitors, savedMonitorPositions }: MonitorLayoutState,
  monitorId: string,
  width: number,
  height: number,
  stage: Size = defaultStageSize,
): MonitorRect {
  // A saved place is an object, so even the one at 0, 0 counts as found. It is used without a look
  // at the stage or at other monitors.
  const saved = own(savedMonitorPositions, monitorId);
  return saved ? rectAt(saved.x, saved.y, width, height) : findOpenPlace(Object.values(monitors), width, height, stage);
}
