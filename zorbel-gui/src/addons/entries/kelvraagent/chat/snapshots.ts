import type { VirtualMachine } from "#runtime/vm.ts";
import { AddonHooks } from "../../../../lib/addon-hooks.ts";
import { setFileHandle } from "../../../../reducers/pq.ts";
import { getIsShowingProject } from "../../../../reducers/project-state.ts";
import type { ChatMessage, SessionSnapshot } from "./types.ts";

/** A project gets a new stage each time that it is loaded. This tells which stages were made for the same project. */
const projects = new WeakMap<object, object>();

function openProject({ runtime }: VirtualMachine): object | undefined {
  const stage = runtime.getTargetForStage();
  return stage && (projects.get(stage) ?? stage);
}

/** The project as it is before the agent answers a message. */
export function takeSnapshot(vm: VirtualMachine | null | undefined, message: ChatMessage): SessionSnapshot {
  const { attachments = [], content: inputText, id: messageId } = message;
  return {
    messageId,
    // Attached blocks are known by their ids.
    projectJson: vm?.toJSON(undefined, { allowOptimization: false }) ?? "",
    assets: vm?.assets,
    project: vm ? openProject(vm) : undefined,
    attachments,
    inputText,
    createdAt: Date.now(),
  };
}

/** Whether the user has opened another project since, or this one anew. */
export const isOfOtherProject = (vm: VirtualMachine, { project }: SessionSnapshot): boolean =>
  openProject(vm) !== project;

/** The work of before goes among the restore points. Tells whether it is there. */
export async function keepOpenProject(vm: VirtualMachine): Promise<boolean> {
  try {
    const { RestorePointStore } = await import("../../../../lib/restore-points/store.ts");
    const title = AddonHooks.appStateStore?.getState().zorbelGui.projectTitle ?? "";
    await RestorePointStore.createRestorePoint(vm, title, RestorePointStore.TYPE_AUTOMATIC);
    await RestorePointStore.removeExtraneousRestorePoints();
    return true;
  } catch (error) {
    console.error("[KelvraAgent] Failed to keep the open project", error);
    return false;
  }
}

/** Puts the project back as it was. Rejects when it stays as it is. */
export async function restoreSnapshot(vm: VirtualMachine, snapshot: SessionSnapshot): Promise<void> {
  const { project, projectJson } = snapshot;
  const store = AddonHooks.appStateStore;
  if (store && !getIsShowingProject(store.getState().zorbelGui.projectState.loadingState)) {
    throw new Error("Another project is being loaded");
  }
  const isOther = isOfOtherProject(vm, snapshot);
  const edited = vm.editingTarget;
  vm.quit();
  try {
    await vm.loadProject(JSON.parse(projectJson));
  } finally {
    vm.start();
  }
  const stage = vm.runtime.getTargetForStage();
  if (stage && project) projects.set(stage, project);
  const target = edited?.isStage ? stage : vm.runtime.getSpriteTargetByName(edited?.getName() ?? "");
  if (target) vm.setEditingTarget(target.id);
  // The open file belongs to what was there just now.
  if (isOther) store?.dispatch(setFileHandle(null));
  vm.runtime.emitProjectChanged();
}
