/*
 * Keeps the id of the pending autosave timer, or null for none. It merely stores the id: setting
 * and clearing the timer is up to the caller.
 */
import { action, slice } from "#widgets/slice.ts";

export interface TimeoutState {
  autoSaveTimeoutId: ReturnType<typeof setTimeout> | null;
}
const initialState: TimeoutState = { autoSaveTimeoutId: null };

export const setAutoSaveTimeoutId = action(
  "timeout/SET_AUTOSAVE_TIMEOUT_ID",
  (id: TimeoutState["autoSaveTimeoutId"]) => ({ id }),
);

export const timeoutReducer = slice(initialState).on(setAutoSaveTimeoutId, (state, { id }) => ({
  ...state,
  autoSaveTimeoutId: id,
}));
