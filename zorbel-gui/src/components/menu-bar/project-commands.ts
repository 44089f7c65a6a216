import type { IntlShape } from "react-intl";
import type { EditorProps } from "../../lib/editor-props.ts";
import { mayReplaceProject } from "../../lib/project/may-replace-project.ts";
import { ProjectFileSaver } from "../../lib/project/project-file-saver.ts";
import { reportTelemetryEvent } from "../../lib/project/project-saver.ts";
import { hasUnsavedWork } from "../../lib/project/unsaved-work.ts";
import { activateTab, BLOCKS_TAB_INDEX } from "../../reducers/editor-tab.ts";
import { closeFileMenu } from "../../reducers/menus.ts";
import { setFileHandle } from "../../reducers/pq.ts";
import { getIsShowingProject, requestNewProject } from "../../reducers/project-state.ts";
import type { AppStore } from "../../reducers/store.ts";

/** Puts the default project in place of the open one, unless the user wants to keep that. */
export function startNewProject(store: AppStore, intl: IntlShape, { canCreateNew, canSave }: EditorProps): void {
  const { dispatch } = store;
  const { projectState } = store.getState().zorbelGui;
  const isAgreed = mayReplaceProject(intl, hasUnsavedWork(store));
  dispatch(closeFileMenu());
  if (!isAgreed || !getIsShowingProject(projectState.loadingState)) return;
  dispatch(requestNewProject(Boolean(canSave && canCreateNew)));
  dispatch(setFileHandle(null));
  dispatch(activateTab(BLOCKS_TAB_INDEX));
}

/** Whether the project's page would show an older state than the editor. */
export function shouldSaveBeforeTransition(store: AppStore, { canSave }: EditorProps): boolean {
  return Boolean(canSave && store.getState().zorbelGui.projectChanged);
}

/** Saves to the computer. `run` chooses the file; without it the project's own is taken, else a new one. */
export function saveProject(
  store: AppStore,
  props: EditorProps,
  run = (saver: ProjectFileSaver): Promise<void> => saver.smartSave(),
): void {
  store.dispatch(closeFileMenu());
  void run(new ProjectFileSaver(store, props.showSaveFilePicker));
  reportTelemetryEvent(store, props, "projectDidSave");
}
