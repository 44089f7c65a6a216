import type { Point, Size } from "../geometry.ts";

/** In stage pixels from the upper left corner, y downwards. */
export interface MonitorRect {
  upperStart: Point;
  lowerEnd: Point;
}

const PADDING = 5;
const COLUMN_STEP = 50;
// Monitors are placed in the upper left part of the stage, where they hide little of the project.
const AREA = { width: 400, height: 300 };
const LEAST_VISIBLE = 40;
/** Where they go when the area is full. */
const ANYWHERE = { width: 200, height: 260 };

/** Projects hide monitors left of the stage or above it; nobody would find a new one there. */
const onStage = (values: number[]) => [...new Set(values)].filter((value) => value >= 0).sort((a, b) => a - b);
export const rectAt = (x: number, y: number, width: number, height: number): MonitorRect => ({
  upperStart: { x, y },
  lowerEnd: { x: x + width, y: y + height },
});
export const overlap = (a: MonitorRect, b: MonitorRect) =>
  a.upperStart.x < b.lowerEnd.x &&
  b.upperStart.x < a.lowerEnd.x &&
  a.upperStart.y < b.lowerEnd.y &&
  b.upperStart.y < a.lowerEnd.y;

/** Where a new monitor goes: the first open place, column by column. Beside the stage nobody would find it. */
export function findOpenPlace(taken: readonly MonitorRect[], width: number, height: number, stage: Size): MonitorRect {
  const area = { width: Math.min(AREA.width, stage.width), height: Math.min(AREA.height, stage.height) };
  const columns = onStage([0, ...taken.map((rect) => COLUMN_STEP * Math.ceil(rect.lowerEnd.x / COLUMN_STEP))]);
  const rows = onStage([0, ...taken.map((rect) => Math.ceil(rect.lowerEnd.y))]);
  let fallback: MonitorRect | undefined;
  for (const x of columns) {
    for (const y of rows) {
      const withPadding = rectAt(x, y, width + 2 * PADDING, height + 2 * PADDING);
      if (taken.some((rect) => overlap(withPadding, rect))) continue;
      const placed = rectAt(x + PADDING, y + PADDING, width, height);
      if (withPadding.lowerEnd.x <= area.width && withPadding.lowerEnd.y <= area.height) return placed;
      if (x + LEAST_VISIBLE <= area.width && y + LEAST_VISIBLE <= area.height) fallback ??= placed;
    }
  }
  const anywhere = (side: keyof Size) =>
    Math.ceil(Math.max(0, Math.min(ANYWHERE[side], area[side] - LEAST_VISIBLE)) * Math.random());
  return fallback ?? rectAt(anywhere("width"), anywhere("height"), width, height);
}
