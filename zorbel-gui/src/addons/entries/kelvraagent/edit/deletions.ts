import type { Restore } from "#runtime/machine/sprites.ts";
import { AddonHooks } from "../../../../lib/addon-hooks.ts";
import { deleteRestorably } from "../../../../lib/undo/restore-deletion.ts";
import { setRestore } from "../../../../reducers/restore-deletion.ts";

/** What the agent has deleted in a row, by the function that brings all of it back. */
const rows = new WeakMap<() => unknown, Restore[]>();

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
  const last = store.getState().zorbelGui.restoreDeletion.restoreFun;
  const row = last && rows.get(last);
  if (row) {
    row.push(remove());
    store.dispatch(setRestore({ restoreFun: last, deletedItem }));
    return;
  }
  deleteRestorably(store, deletedItem, () => {
    const restores = [remove()];
    const restoreFun = async () => {
      // The last one first.
      for (const restore of restores.toReversed()) await restore();
    };
    rows.set(restoreFun, restores);
    return restoreFun;
  });
}
