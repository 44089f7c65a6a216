import { guiLog } from "./log.ts";

/** Whether the areas of the editor can stand in windows of their own. The settings about that show only then. */
export const hasEditorWindows: boolean = false;

const STATES_KEY = "zorbel-gui-window-states";

/** Lets all windows come up at their first places and sizes again. */
export function clearAllWindowStates(): void {
  try {
    localStorage.removeItem(STATES_KEY);
  } catch (error) {
    guiLog.warn("Failed to clear all window states:", error);
  }
}
