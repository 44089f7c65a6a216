import type { IntlShape } from "react-intl";
import { guiLog } from "../../../lib/log.ts";
import { replaceProject } from "../../../lib/project/load-project.ts";
import { mayReplaceProject } from "../../../lib/project/may-replace-project.ts";
import { hasUnsavedWork } from "../../../lib/project/unsaved-work.ts";
import { type ListedRestorePoint, RestorePointStore } from "../../../lib/restore-points/store.ts";
import { closeRestorePointModal } from "../../../reducers/modals.ts";
import { setProjectChanged } from "../../../reducers/project-changed.ts";
import { getIsShowingProject } from "../../../reducers/project-state.ts";
import { setProjectTitle } from "../../../reducers/project-title.ts";
import type { AppStore } from "../../../reducers/store.ts";
import { messages } from "./messages.ts";

/** Unsaved work is given up only when the user agrees. */
function canLoadProject(store: AppStore, intl: IntlShape): boolean {
  if (!getIsShowingProject(store.getState().zorbelGui.projectState.loadingState)) return false;
  return mayReplaceProject(intl, hasUnsavedWork(store), messages.confirmLoad);
}

/** Puts a restore point in place of the open project. */
export async function loadRestorePoint(store: AppStore, intl: IntlShape, point: ListedRestorePoint): Promise<void> {
  if (!canLoadProject(store, intl)) return;
  const { dispatch } = store;
  dispatch(closeRestorePointModal());
  const { vm } = store.getState().zorbelGui;
  try {
    await replaceProject(store, () => RestorePointStore.loadRestorePoint(vm, point.id));
  } catch (error) {
    guiLog.error(error);
    alert(intl.formatMessage(messages.loadError, { error: String(error) }));
    return;
  }
  dispatch(setProjectTitle(point.title));
  // A turn later: a project that has just arrived counts as unchanged at first. No file holds this one.
  setTimeout(() => {
    dispatch(setProjectChanged());
    vm.runtime.renderer?.draw();
  });
}
