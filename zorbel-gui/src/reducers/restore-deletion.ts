import { action, slice } from "#widgets/slice.ts";
import type { LastChange } from "./last-change.ts";

export interface Deletion {
  /** Brings the deleted item back. */
  restoreFun: (() => unknown) | null;
  /** An extension has no name of its own here. */
  deletedItem: "" | "Costume" | "Sprite" | "Sound";
  /** What Ctrl+Z goes on with afterwards. */
  before?: LastChange;
  /** The sprite that was edited then, and the last step in its scripts. */
  targetId?: string;
  step?: unknown;
}
export interface RestoreDeletionState extends Deletion {
  /** What was deleted before it and can be brought back after it. */
  earlier?: readonly Deletion[];
}

/** Nothing can be brought back. */
export const nothingDeleted: RestoreDeletionState = {
  restoreFun: null,
  deletedItem: "",
  before: undefined,
  targetId: undefined,
  step: undefined,
  earlier: undefined,
};

export const setRestore = action(
  "zorbel-gui/restore-deletion/RESTORE_UPDATE",
  (state: Partial<RestoreDeletionState>) => ({ state }),
);

export const restoreDeletionReducer = slice<RestoreDeletionState>({ restoreFun: null, deletedItem: "" }).on(
  setRestore,
  (before, { state }) => ({ ...before, ...state }),
);
