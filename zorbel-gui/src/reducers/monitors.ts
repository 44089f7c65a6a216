import { OrderedMap, type RecordOf } from "immutable";
import { slice } from "./slice.ts";

export type MonitorMode = "default" | "large" | "slider" | "list";

export interface MonitorFields {
  id: string;
  opcode: string;
  params: Record<string, unknown> | null;
  spriteName: string | null;
  targetId: string | null;
  value: unknown;
  mode: MonitorMode;
  visible: boolean;
  /** Null until the monitor has a place. */
  x: number | null;
  y: number | null;
  width: number;
  height: number;
  sliderMin: number;
  sliderMax: number;
  isDiscrete: boolean;
}
export type MonitorsState = OrderedMap<string, RecordOf<MonitorFields>>;
export const monitorsInitialState: MonitorsState = OrderedMap();

const UPDATE_MONITORS = "zorbel-gui/monitors/UPDATE_MONITORS";

export const monitorsReducer = slice<MonitorsState>(monitorsInitialState, {
  [UPDATE_MONITORS]: (_state, { monitors }) => monitors,
});

export const updateMonitors = (monitors: MonitorsState) => ({ type: UPDATE_MONITORS, monitors });
