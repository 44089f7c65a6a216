/*
 * Holds the monitors by id in an immutable ordered map, which each update replaces as a whole, so
 * an update has to bring every monitor.
 */
import { OrderedMap } from "immutable";
import type { Monitor } from "#runtime/engine/monitors.ts";
import { action, slice } from "#widgets/slice.ts";

export type MonitorsState = OrderedMap<string, Monitor>;
const initialState: MonitorsState = OrderedMap();

export const updateMonitors = action("zorbel-gui/monitors/UPDATE_MONITORS", (monitors: MonitorsState) => ({
  monitors,
}));

export const monitorsReducer = slice(initialState).on(updateMonitors, (_state, { monitors }) => monitors);
