/*
 * Keeps one flag that says whether the project has changed, false at first, and offers two
 * argument-free calls to switch it.
 */
import { action, slice } from "#widgets/slice.ts";

const setChanged = action("zorbel-gui/project-changed/SET_PROJECT_CHANGED", (changed: boolean) => ({ changed }));

export const projectChangedReducer = slice(false).on(setChanged, (_state, { changed }) => changed);

export const setProjectChanged = () => setChanged(true);
export const setProjectUnchanged = () => setChanged(false);
