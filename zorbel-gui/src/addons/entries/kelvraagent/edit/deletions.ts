import type { Restore } from "#runtime/machine/sprites.ts";
import { AddonHooks } from "../../../../lib/addon-hooks.ts";
import { deleteRestorably } from "../../../../lib/undo/restore-deletion.ts";
import { setRestore } from "../../../../reducers/restore-deletion.ts";

/** What the agent has deleted in a row, and how all of it comes back. */
let row: { restores: Restore[]; restoreFun: Restore } | null = null;

/**
 * The user brings back with "Restore" what the agent has deleted, as what he deletes himself. Several deletions after each
 * other are one for him: he has not asked for them one by one.
 */
export function keepDeleted(deletedItem: "Costume" | "Sprite", remove: () => Restore): void {
  const store = AddonHooks.appStateStore;
  if (!store) {
    remove();
    return;
  }
  if (row && store.getState().zorbelGui.restoreDeletion.restoreFun === row.restoreFun) {
    row.restores.push(remove());
    store.dispatch(setRestore({ restoreFun: row.restoreFun, deletedItem }));
    return;
  }
  deleteRestorably(store, deletedItem, () => {
    const restores = [remove()];
    const restoreFun = async () => {
      // The last one first.
      for (const restore of restores.toReversed()) await restore();
    };
    row = { restores, restoreFun };
    return restoreFun;
  });
}
