import type { IntlShape } from "react-intl";
import { guiLog } from "../../lib/log.ts";
import { type ListedRestorePoint, RestorePointStore } from "../../lib/restore-points/store.ts";
import { closeLoadingProject, closeRestorePointModal, openLoadingProject } from "../../reducers/modals.ts";
import { setFileHandle } from "../../reducers/pq.ts";
import { setProjectChanged } from "../../reducers/project-changed.ts";
import { getIsShowingProject, onLoadedProject, requestProjectUpload } from "../../reducers/project-state.ts";
import { setProjectTitle } from "../../reducers/project-title.ts";
import type { AppStore } from "../../reducers/store.ts";
import { messages } from "./messages.ts";

/** Puts a restore point in place of the open project. */
export async function loadRestorePoint(store: AppStore, intl: IntlShape, point: ListedRestorePoint): Promise<void> {
  const { dispatch } = store;
  const gui = () => store.getState().zorbelGui;
  if (!getIsShowingProject(gui().projectState.loadingState)) return;
  if (gui().projectChanged && !confirm(intl.formatMessage(messages.confirmLoad))) return;

  dispatch(closeRestorePointModal());
  dispatch(openLoadingProject());
  const request = requestProjectUpload(gui().projectState.loadingState);
  if (request) dispatch(request);

  const { vm } = gui();
  const openStage = vm.runtime.getTargetForStage();
  let isLoaded = false;
  try {
    await RestorePointStore.loadRestorePoint(vm, point.id);
    isLoaded = true;
  } catch (error) {
    guiLog.error(error);
    alert(intl.formatMessage(messages.loadError, { error: String(error) }));
  }

  const finished = onLoadedProject(gui().projectState.loadingState, false, isLoaded);
  if (finished) dispatch(finished);
  dispatch(closeLoadingProject());
  // The open file, if any, holds other work than what is on show now.
  if (vm.runtime.getTargetForStage() !== openStage) dispatch(setFileHandle(null));
  if (!isLoaded) return;
  dispatch(setProjectTitle(point.title));
  // A turn later: a project that has just arrived counts as unchanged at first. No file holds this one.
  setTimeout(() => {
    dispatch(setProjectChanged());
    vm.runtime.renderer?.draw();
  });
}
