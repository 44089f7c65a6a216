import type { AppStore } from "../../reducers/store.ts";

/** Whether the open project holds something that would be lost with it, be it only just typed, drawn or still worked out. */
export function hasUnsavedWork(store: AppStore): boolean {
  const { vm } = store.getState().zorbelGui;
  vm.runtime.flushWorkspace();
  return store.getState().zorbelGui.projectChanged || vm.pendingEdits.size > 0;
}
