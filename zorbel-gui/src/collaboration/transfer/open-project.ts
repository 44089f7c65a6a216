import type { VirtualMachine } from "#runtime/vm.ts";
import { AddonHooks } from "../../lib/addon-hooks.ts";
import { guiLog } from "../../lib/log.ts";
import { hasUnsavedWork } from "../../lib/project/unsaved-work.ts";
import { getIsShowingProject } from "../../reducers/project-state.ts";
import type { AppStore } from "../../reducers/store.ts";

/** So long the editor may be busy with a project of its own, such as the first one of the window. */
const LONGEST_WAIT = 60_000;

export interface RoomProject {
  data: Uint8Array;
  title: string | null;
  /** The open one is another project, which may be lost to all: its host has gone, or has just left it. */
  isOther: boolean;
}

/** Puts the room's project in place of the open one. */
export async function openRoomProject(vm: VirtualMachine, project: RoomProject): Promise<void> {
  const store = AddonHooks.appStateStore;
  if (!store) {
    await vm.loadProject(project.data);
    return;
  }
  // The editor has them already; a runtime alone does without.
  const [{ hasHistory }, { loadProject, replaceProject }, { setProjectTitle }] = await Promise.all([
    import("../../git/repository.ts"),
    import("../../lib/project/load-project.ts"),
    import("../../reducers/project-title.ts"),
  ]);
  await untilFree(store);
  const isLoaded = await replaceProject(store, async () => {
    // The history of a guest is his own as well.
    if (project.isOther || hasHistory()) {
      const isUnsaved = project.isOther && hasUnsavedWork(store);
      const isKept = await keepOwnWork(vm, isUnsaved);
      if (!isKept && isUnsaved) throw new Error("The unsaved work could not be kept");
    }
    await loadProject(vm, project.data);
  });
  if (!isLoaded) throw new Error("The editor is busy with another project");
  // Under the old title a save would take the place of the user's own file.
  if (project.title !== null) store.dispatch(setProjectTitle(project.title));
  vm.runtime.renderer?.draw();
}

function untilFree(store: AppStore): Promise<void> {
  const isFree = () => {
    const { loadingState } = store.getState().zorbelGui.projectState;
    return loadingState === "NOT_LOADED" || getIsShowingProject(loadingState);
  };
  return new Promise((resolve) => {
    if (isFree()) {
      resolve();
      return;
    }
    const finish = () => {
      clearTimeout(timer);
      unsubscribe();
      resolve();
    };
    const timer = setTimeout(finish, LONGEST_WAIT);
    const unsubscribe = store.subscribe(() => {
      if (isFree()) finish();
    });
  });
}

/** The restore points also keep the project's history, which goes with it. */
export async function keepOwnWork(vm: VirtualMachine, isUnsaved: boolean): Promise<boolean> {
  const store = AddonHooks.appStateStore;
  if (!store) return false;
  try {
    const { RestorePointStore } = await import("../../lib/restore-points/store.ts");
    const { projectTitle } = store.getState().zorbelGui;
    const { TYPE_AUTOMATIC, TYPE_MANUAL } = RestorePointStore;
    // Automatic ones are cleared away within the next hours of work.
    const type = isUnsaved ? TYPE_MANUAL : TYPE_AUTOMATIC;
    await RestorePointStore.createRestorePoint(vm, projectTitle, type);
    await RestorePointStore.removeExtraneousRestorePoints();
    return true;
  } catch (error) {
    guiLog.error("The work before the room's project could not be kept", error);
    return false;
  }
}
