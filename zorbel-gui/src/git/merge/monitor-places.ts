import type { StoredMonitor } from "#runtime/serialise/stored.ts";
import { findOpenPlace, type MonitorRect, overlap, rectAt } from "#runtime/stage/monitors/placing.ts";
import { defaultStageSize } from "../../reducers/custom-stage-size.ts";
import type { Versions } from "./versions.ts";

/** Lists have a size. All others are as large as what they say, and about this high. */
const LEAST = { width: 100, height: 27 };

const rectOf = ({ x, y, width, height }: StoredMonitor): MonitorRect =>
  rectAt(x ?? 0, y ?? 0, width || LEAST.width, height || LEAST.height);

/** New monitors appear at the first open place, which is the same one on both sides. Theirs make way. */
export function layApart(
  monitors: readonly StoredMonitor[],
  { ours, theirs }: Versions<readonly StoredMonitor[]>,
): void {
  const shown = monitors.filter(({ visible, x, y }) => visible && typeof x === "number" && typeof y === "number");
  const isOver = (monitor: StoredMonitor) =>
    shown.some((other) => ours?.includes(other) && overlap(rectOf(monitor), rectOf(other)));
  for (const monitor of shown) {
    if (!theirs?.includes(monitor) || !isOver(monitor)) continue;
    const taken = shown.filter((other) => other !== monitor).map(rectOf);
    const { width, height } = monitor;
    const place = findOpenPlace(taken, width || LEAST.width, height || LEAST.height, defaultStageSize);
    Object.assign(monitor, place.upperStart);
  }
}
