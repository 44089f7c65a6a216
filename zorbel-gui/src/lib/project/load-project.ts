import type { StoredProject } from "#runtime/serialise/stored.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import { importGitFromProject } from "../../git/repository.ts";
import { closeLoadingProject, openInvalidProjectModal, openLoadingProject } from "../../reducers/modals.ts";
import { type ProjectFileHandle, setFileHandle, setProjectError } from "../../reducers/pq.ts";
import { onLoadedProject, type ProjectData, requestProjectUpload } from "../../reducers/project-state.ts";
import type { AppStore } from "../../reducers/store.ts";
import { guiLog } from "../log.ts";

/**
 * Loads a project into the runtime, its history included. Gives false when some of the data was damaged: whoever has the
 * file may still find somebody who can mend it, so nothing may be saved over it.
 */
export async function loadProject(vm: VirtualMachine, data: ProjectData): Promise<boolean> {
  let isWhole = true;
  let loaded: StoredProject | undefined;
  const stopListening = vm.listen({
    FILE_DAMAGED() {
      isWhole = false;
    },
    PROJECT_LOADED(stored) {
      loaded = stored;
    },
  });
  vm.quit();
  await vm.loadProject(data).finally(stopListening);
  await importGitFromProject(data, loaded);
  return isWhole;
}

interface Replacement {
  canSave?: boolean;
  /** The project's own from then on, unless `load` gives false. */
  file?: ProjectFileHandle | null;
}

/**
 * Lets `load` put another project in place of the open one, behind the loading screen. Rejects when it fails; gives
 * false without calling it while another load is under way.
 */
export async function replaceProject(
  store: AppStore,
  load: () => Promise<unknown>,
  { canSave = false, file = null }: Replacement = {},
): Promise<boolean> {
  const { dispatch } = store;
  const gui = () => store.getState().zorbelGui;
  const request = requestProjectUpload(gui().projectState.loadingState);
  if (!request) return false;
  dispatch(request);
  dispatch(openLoadingProject());
  const { runtime } = gui().vm;
  const openStage = runtime.getTargetForStage();
  let isLoaded = false;
  let newFile: ProjectFileHandle | null = null;
  try {
    if ((await load()) !== false) newFile = file;
    isLoaded = true;
    return true;
  } finally {
    // The former file holds other work than what is there now, be it the new project or half of it.
    if (isLoaded || runtime.getTargetForStage() !== openStage) dispatch(setFileHandle(newFile));
    const finished = onLoadedProject(gui().projectState.loadingState, canSave, isLoaded);
    if (finished) dispatch(finished);
    dispatch(closeLoadingProject());
  }
}

/** Shows why a project did not load. */
export function showProjectError({ dispatch }: AppStore, error: unknown): void {
  guiLog.error(error);
  dispatch(setProjectError(error));
  dispatch(openInvalidProjectModal());
}
