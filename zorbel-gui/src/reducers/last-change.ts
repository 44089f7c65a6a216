import { action, slice } from "#widgets/slice.ts";
import { setRestore } from "./restore-deletion.ts";

/**
 * What the user has changed last: scripts in the code area, a sprite, costume or sound that he deleted, or anything else.
 * A script that he gave to another sprite while this one was edited is a change of code, but not of this one's.
 */
export type LastChange = "code" | "deletion" | "other" | { sharedFrom: string };

export const setLastChange = action("zorbel-gui/last-change/SET_LAST_CHANGE", (what: LastChange) => ({ what }));

export const lastChangeReducer = slice<LastChange>("code")
  .on(setLastChange, (_before, { what }) => what)
  .on(setRestore, (_before, { state }) => (state.restoreFun ? "deletion" : "other"));
