import { slice } from "#widgets/slice.ts";

export interface TimeoutState {
  autoSaveTimeoutId: ReturnType<typeof setTimeout> | null;
}
const initialState: TimeoutState = { autoSaveTimeoutId: null };

const SET_AUTOSAVE_TIMEOUT_ID = "timeout/SET_AUTOSAVE_TIMEOUT_ID";

export const timeoutReducer = slice<TimeoutState>(initialState, {
  [SET_AUTOSAVE_TIMEOUT_ID]: (state, { id }) => ({ ...state, autoSaveTimeoutId: id }),
});

export const setAutoSaveTimeoutId = (id: TimeoutState["autoSaveTimeoutId"]) => ({ type: SET_AUTOSAVE_TIMEOUT_ID, id });
