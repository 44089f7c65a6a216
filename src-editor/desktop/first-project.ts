import { loadProject, replaceProject, showProjectError } from "#gui/lib/project/load-project.ts";
import { closeLoadingProject, openLoadingProject } from "#gui/reducers/modals.ts";
import { setProjectChanged } from "#gui/reducers/project-changed.ts";
import { defaultProjectId, requestNewProject, setProjectId } from "#gui/reducers/project-state.ts";
import type { AppStore } from "#gui/reducers/store.ts";
import { host } from "../host.ts";
import { WrappedFileHandle } from "./file-handle.ts";
import { takeKeptProject } from "./kept-project.ts";

/** Asked as soon as there is any code: an answer that comes while the code area is built would wait until it stands. */
const initialFile = host.getInitialFile();
// Whoever loads the file hears of a failure.
initialFile.catch(() => {});

let isStarted = false;

/**
 * Loads what the page before this one has kept, else the file that the window was opened with, else the default project.
 * It runs once per page: a change of language mounts the editor anew, but the project stays.
 */
export async function loadFirstProject(store: AppStore, setTitle: (title: string) => void): Promise<void> {
  if (isStarted) return;
  isStarted = true;
  const { dispatch } = store;
  dispatch(openLoadingProject());
  try {
    if (await loadKeptProject(store, setTitle)) return;
    const id = await initialFile;
    if (id === null) {
      dispatch(setProjectId(defaultProjectId));
      dispatch(closeLoadingProject());
      return;
    }
    const { name, type, data } = await host.getFile(id);
    const file = type === "file" && name.endsWith(".zb3") ? new WrappedFileHandle(id, name) : null;
    await replaceProject(store, () => loadProject(store.getState().zorbelGui.vm, data), { file });
    setTitle(titleOf(name));
  } catch (error) {
    showProjectError(store, error);
    dispatch(closeLoadingProject());
    dispatch(setProjectId(defaultProjectId));
    dispatch(requestNewProject(false));
  }
}

/** Goes on with unsaved work. False when there is none. */
async function loadKeptProject(store: AppStore, setTitle: (title: string) => void): Promise<boolean> {
  const kept = await takeKeptProject();
  if (!kept) return false;
  const { data, file, title } = kept.project;
  await replaceProject(store, () => loadProject(store.getState().zorbelGui.vm, data), {
    file: file && new WrappedFileHandle(file.id, file.name),
  });
  setTitle(title);
  store.dispatch(setProjectChanged());
  await kept.done();
  return true;
}

/** The name without folders and without the ending of a project file. */
export function titleOf(name: string): string {
  return /([^/\\]*?)(?:\.zb[23]?)?$/.exec(name)![1];
}
