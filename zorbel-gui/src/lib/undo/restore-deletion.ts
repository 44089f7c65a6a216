import { setLastChange } from "../../reducers/last-change.ts";
import { type Deletion, nothingDeleted, setRestore } from "../../reducers/restore-deletion.ts";
import type { AppStore } from "../../reducers/store.ts";
import { AddonHooks } from "../addon-hooks.ts";

/** So many can be brought back. Each keeps its pictures and sounds. */
const MOST_DELETIONS = 10;

const lastStep = () => AddonHooks.blocklyWorkspace?.getUndoStack().at(-1);

/** Deletes a thing that the user can then bring back. `remove` gives the function for that. */
export function deleteRestorably(
  store: AppStore,
  deletedItem: Deletion["deletedItem"],
  remove: () => () => unknown,
): void {
  const { vm } = store.getState().zorbelGui;
  // The last edit of a script may be on its way.
  vm.runtime.flushWorkspace();
  const { lastChange: before, restoreDeletion } = store.getState().zorbelGui;
  const { earlier = [], ...former } = restoreDeletion;
  const deletion = { deletedItem, before, targetId: vm.editingTarget?.id, step: lastStep(), restoreFun: remove() };
  const all = former.restoreFun ? [former, ...earlier] : earlier;
  store.dispatch(setRestore({ ...deletion, earlier: all.slice(0, MOST_DELETIONS - 1) }));
}

/** Whether a deletion is the last thing that the user has done and not taken back. */
export function isDeletionLast(store: AppStore): boolean {
  const { lastChange, restoreDeletion, vm } = store.getState().zorbelGui;
  if (lastChange !== "code") return lastChange === "deletion";
  const { restoreFun, step, targetId } = restoreDeletion;
  // All that was done in the scripts since then is undone.
  return restoreFun !== null && targetId === vm.editingTarget?.id && step === lastStep();
}

/** What is on its way back, into the project that was open then. */
let restoring: { isMeant(): boolean; done: Promise<boolean> } | null = null;

/** Settles when nothing is on its way back, and gives whether its project is still open; null when nothing is. */
export const whenRestored = (): Promise<boolean> | null => (restoring?.isMeant() ? restoring.done : null);

/** Brings back the sprite, costume, sound or extension that was deleted last. */
export function restoreDeletion(store: AppStore): void {
  const { lastChange, restoreDeletion: deletion, vm } = store.getState().zorbelGui;
  const { restoreFun, earlier = [] } = deletion;
  if (!restoreFun) return;
  const isLast = isDeletionLast(store);
  const before = (isLast ? deletion.before : lastChange) ?? "other";
  const editedBefore = isLast ? deletion.targetId : vm.editingTarget?.id;
  store.dispatch(setRestore({ ...nothingDeleted, ...earlier[0], earlier: earlier.slice(1) }));
  const isMeant = vm.rememberProject();
  const goOn = () => {
    if (restoring === own) restoring = null;
    // An extension can take longer than the user, who has opened another project.
    if (!isMeant()) return false;
    const { id = "" } = vm.editingTarget ?? {};
    // A sprite that comes back is selected, and the last change of code may be in another one.
    store.dispatch(setLastChange(before === "code" && id !== editedBefore ? { notIn: id } : before));
    return true;
  };
  const own = { isMeant, done: Promise.resolve(restoreFun()).then(goOn, goOn) };
  restoring = own;
}
