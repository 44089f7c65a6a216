import { importGitFromProject } from "#gui/git/repository.ts";
import { guiLog } from "#gui/lib/log.ts";
import { closeLoadingProject, openInvalidProjectModal, openLoadingProject } from "#gui/reducers/modals.ts";
import { setFileHandle, setProjectError } from "#gui/reducers/pq.ts";
import {
  defaultProjectId,
  onLoadedProject,
  requestNewProject,
  requestProjectUpload,
  setProjectId,
} from "#gui/reducers/project-state.ts";
import type { AppStore } from "#gui/reducers/store.ts";
import { host } from "../host.ts";
import { WrappedFileHandle } from "./file-handle.ts";

let isStarted = false;

/**
 * Loads the file that the window was opened with, or the default project. It runs once per page: a change of language
 * mounts the editor anew, but the project stays.
 */
export async function loadFirstProject(store: AppStore, setTitle: (title: string) => void): Promise<void> {
  if (isStarted) return;
  isStarted = true;
  const { dispatch } = store;
  const loadingState = () => store.getState().zorbelGui.projectState.loadingState;
  const report = (action: { type: string } | null | undefined) => action && dispatch(action);

  dispatch(openLoadingProject());
  try {
    const id = await host.getInitialFile();
    if (id === null) {
      dispatch(setProjectId(defaultProjectId));
      dispatch(closeLoadingProject());
      return;
    }
    report(requestProjectUpload(loadingState()));
    const { name, type, data } = await host.getFile(id);
    await store.getState().zorbelGui.vm.loadProject(data);
    await importGitFromProject(data);
    dispatch(closeLoadingProject());
    report(onLoadedProject(loadingState(), false, true));
    setTitle(titleOf(name));
    if (type === "file" && name.endsWith(".zb3")) dispatch(setFileHandle(new WrappedFileHandle(id, name)));
  } catch (error) {
    guiLog.error(error);
    dispatch(setProjectError(error));
    dispatch(openInvalidProjectModal());
    dispatch(closeLoadingProject());
    report(onLoadedProject(loadingState(), false, false));
    dispatch(setProjectId(defaultProjectId));
    report(requestNewProject(false));
  }
}

/** The name without folders and without the ending of a project file. */
export function titleOf(name: string): string {
  return /([^/\\]*?)(?:\.zb[23]?)?$/.exec(name)![1];
}
