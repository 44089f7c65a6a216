import { action, slice } from "#widgets/slice.ts";
import { setRestore } from "./restore-deletion.ts";

/**
 * What the user has changed last: scripts in the code area, something that he deleted and can bring back, or anything else.
 * It can also be a change of code, but not in this sprite: he gave a script to another one, or this one has just come back.
 */
export type LastChange = "code" | "deletion" | "other" | { notIn: string };

export const setLastChange = action("zorbel-gui/last-change/SET_LAST_CHANGE", (what: LastChange) => ({ what }));

export const lastChangeReducer = slice<LastChange>("code")
  .on(setLastChange, (_before, { what }) => what)
  .on(setRestore, (_before, { state }) => (state.restoreFun ? "deletion" : "other"));
