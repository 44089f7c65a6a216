import { slice } from "#widgets/slice.ts";

export interface VmStatusState {
  running: boolean;
  /** The runtime is started only while this is false. */
  started: boolean;
  turbo: boolean;
}
const initialState: VmStatusState = { running: false, started: false, turbo: false };

const SET_RUNNING = "zorbel-gui/vm-status/SET_RUNNING";
const SET_STARTED = "zorbel-gui/vm-status/SET_STARTED";
const SET_TURBO = "zorbel-gui/vm-status/SET_TURBO";

export const vmStatusReducer = slice<VmStatusState>(initialState, {
  [SET_RUNNING]: (state, { running }) => ({ ...state, running }),
  [SET_STARTED]: (state, { started }) => ({ ...state, started }),
  [SET_TURBO]: (state, { turbo }) => ({ ...state, turbo }),
});

export const setVmRunning = (running: boolean) => ({ type: SET_RUNNING, running });
export const setVmStarted = (started: boolean) => ({ type: SET_STARTED, started });
export const setVmTurbo = (turbo: boolean) => ({ type: SET_TURBO, turbo });
