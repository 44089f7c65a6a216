import { OrderedMap } from "immutable";
import type { Monitor } from "#runtime/engine/monitors.ts";
import { slice } from "#widgets/slice.ts";

export type MonitorsState = OrderedMap<string, Monitor>;
const initialState: MonitorsState = OrderedMap();

const UPDATE_MONITORS = "zorbel-gui/monitors/UPDATE_MONITORS";

export const monitorsReducer = slice<MonitorsState>(initialState, {
  [UPDATE_MONITORS]: (_state, { monitors }) => monitors,
});

export const updateMonitors = (monitors: MonitorsState) => ({ type: UPDATE_MONITORS, monitors });
