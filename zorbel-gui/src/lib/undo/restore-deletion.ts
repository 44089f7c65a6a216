import { setRestore } from "../../reducers/restore-deletion.ts";
import type { AppStore } from "../../reducers/store.ts";

/** Brings back the sprite, costume or sound that was deleted last. */
export function restoreDeletion({ dispatch, getState }: AppStore): void {
  getState().zorbelGui.restoreDeletion.restoreFun?.();
  dispatch(setRestore({ restoreFun: null, deletedItem: "" }));
}
