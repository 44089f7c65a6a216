import type { IntlShape } from "react-intl";
import { guiLog } from "../../lib/log.ts";
import { replaceProject } from "../../lib/project/load-project.ts";
import { type ListedRestorePoint, RestorePointStore } from "../../lib/restore-points/store.ts";
import { closeRestorePointModal } from "../../reducers/modals.ts";
import { setProjectChanged } from "../../reducers/project-changed.ts";
import { getIsShowingProject } from "../../reducers/project-state.ts";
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
  const { vm } = gui();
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
