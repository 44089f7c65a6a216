import type { Target } from "#runtime/model/target.ts";
import { type LastChange, setLastChange } from "../../reducers/last-change.ts";
import type { AppStore } from "../../reducers/store.ts";
import { roomHooks } from "../editor-hooks/room.ts";

let followsCode = false;

function note({ dispatch, getState }: AppStore, what: LastChange): void {
  if (getState().zorbelGui.lastChange !== what) dispatch(setLastChange(what));
}

/** Scripts were edited in the code area. What changes with them at once, as the monitor of a new variable, is part of it. */
export function noteCodeChange(store: AppStore): void {
  followsCode = true;
  queueMicrotask(() => {
    followsCode = false;
  });
  note(store, "code");
}

/** A script was copied to a sprite: seldom to the edited one, as out of the backpack. */
export function noteSharedScript(store: AppStore, target: Target): void {
  const { editingTarget } = store.getState().zorbelGui.vm;
  note(store, target === editingTarget ? "code" : { notIn: editingTarget?.id ?? "" });
}

/** The user has changed something else, in the project or on his desk. */
export function noteOtherChange(store: AppStore): void {
  if (!followsCode && !roomHooks.isApplying()) note(store, "other");
}
