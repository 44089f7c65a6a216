import type { Monitor } from "#runtime/engine/monitors.ts";
import type { Size } from "#widgets/geometry.ts";
import type { MonitorsState } from "../../../reducers/monitors.ts";

/** Several times what finds room on a stage. Thousands, as a damaged project may have, would stop the page. */
const MOST = 500;

/** The visible monitors on a stage of this size, and whether some had to be left out. */
export function drawnMonitors(monitors: MonitorsState, { width, height }: Size): { drawn: Monitor[]; isCut: boolean } {
  // How far one that begins left of the stage or above it reaches in is not known before it is drawn.
  const isOn = (place: number | null, side: number) => place === null || (place > -side && place < side);
  const onStage = monitors
    .valueSeq()
    .filter(({ visible, x, y }) => visible && isOn(x, width) && isOn(y, height))
    .take(MOST + 1)
    .toArray();
  return { drawn: onStage.slice(0, MOST), isCut: onStage.length > MOST };
}
