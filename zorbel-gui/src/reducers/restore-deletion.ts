import { slice } from "#widgets/slice.ts";

export interface RestoreDeletionState {
  /** Brings the deleted item back. */
  restoreFun: (() => unknown) | null;
  deletedItem: "" | "Costume" | "Sprite" | "Sound";
}
const initialState: RestoreDeletionState = { restoreFun: null, deletedItem: "" };

const RESTORE_UPDATE = "zorbel-gui/restore-deletion/RESTORE_UPDATE";

export const restoreDeletionReducer = slice<RestoreDeletionState>(initialState, {
  [RESTORE_UPDATE]: (before, { state }) => ({ ...before, ...state }),
});

export const setRestore = (state: Partial<RestoreDeletionState>) => ({ type: RESTORE_UPDATE, state });
