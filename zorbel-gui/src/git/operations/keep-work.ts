import type { VirtualMachine } from "#runtime/vm.ts";
import { AddonHooks } from "../../lib/addon-hooks.ts";
import { guiLog } from "../../lib/log.ts";
import { hasUnsavedWork } from "../../lib/project/unsaved-work.ts";
import { sharedMessages } from "../../lib/shared-messages.ts";
import { hasLocalChanges } from "./commit.ts";
import { resolveCommit } from "./history.ts";

/**
 * Another version is about to take the place of the open project. Work that no commit holds goes among the restore points;
 * where that fails, so does all that would follow.
 */
export async function keepWork(vm: VirtualMachine): Promise<void> {
  const store = AddonHooks.appStateStore;
  if (!store) return;
  try {
    if (!((await resolveCommit()) ? await hasLocalChanges(vm) : hasUnsavedWork(store))) return;
    const { projectTitle } = store.getState().zorbelGui;
    const { RestorePointStore } = await import("../../lib/restore-points/store.ts");
    // Automatic ones are cleared away within the next hour of work.
    await RestorePointStore.createRestorePoint(vm, projectTitle, RestorePointStore.TYPE_MANUAL);
  } catch (error) {
    guiLog.error("The work before another version could not be kept", error);
    throw new Error(sharedMessages.restorePointError.defaultMessage);
  }
}
