import type { Restore } from "#runtime/machine/sprites.ts";
import { AddonHooks } from "../../../../lib/addon-hooks.ts";
import { setRestore } from "../../../../reducers/restore-deletion.ts";

/** Brings back what the agent has deleted in a row, the last one first. */
let restoreAll: (() => Promise<void>) | null = null;

/**
 * The user brings back with "Restore" what the agent has deleted, as what he deletes himself. Several deletions after each
 * other are one for him: he has not asked for them one by one.
 */
export function keepDeleted(deletedItem: "Costume" | "Sprite", restore: Restore): void {
  const store = AddonHooks.appStateStore;
  if (!store) return;
  const former = store.getState().zorbelGui.restoreDeletion.restoreFun === restoreAll ? restoreAll : null;
  restoreAll = async () => {
    await restore();
    await former?.();
  };
  store.dispatch(setRestore({ restoreFun: restoreAll, deletedItem }));
}
