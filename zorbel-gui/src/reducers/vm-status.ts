/*
 * Tells the interface how the runtime is doing, in three flags that change independently. Setting
 * one copies the others, so stopping leaves started and turbo as they were. The actions record a
 * condition and do not themselves start or stop anything.
 */
import { action, slice } from "#widgets/slice.ts";

export interface VmStatusState {
  running: boolean;
  /** The runtime is started only while this is false. */
  started: boolean;
  turbo: boolean;
}
const initialState: VmStatusState = { running: false, started: false, turbo: false };

export const setVmRunning = action("zorbel-gui/vm-status/SET_RUNNING", (running: boolean) => ({ running }));
export const setVmStarted = action("zorbel-gui/vm-status/SET_STARTED", (started: boolean) => ({ started }));
export const setVmTurbo = action("zorbel-gui/vm-status/SET_TURBO", (turbo: boolean) => ({ turbo }));

export const vmStatusReducer = slice(initialState)
  .on(setVmRunning, (state, { running }) => ({ ...state, running }))
  .on(setVmStarted, (state, { started }) => ({ ...state, started }))
  .on(setVmTurbo, (state, { turbo }) => ({ ...state, turbo }));
