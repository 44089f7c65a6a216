import { action, slice } from "#widgets/slice.ts";

export interface RestoreDeletionState {
  /** Brings the deleted item back. */
  restoreFun: (() => unknown) | null;
  deletedItem: "" | "Costume" | "Sprite" | "Sound";
}
const initialState: RestoreDeletionState = { restoreFun: null, deletedItem: "" };

export const setRestore = action(
  "zorbel-gui/restore-deletion/RESTORE_UPDATE",
  (state: Partial<RestoreDeletionState>) => ({ state }),
);

export const restoreDeletionReducer = slice(initialState).on(setRestore, (before, { state }) => ({
  ...before,
  ...state,
}));
