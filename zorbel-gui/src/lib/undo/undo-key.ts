import { isDialogOpen } from "#runtime/util/element.ts";
import { BLOCKS_TAB_INDEX } from "../../reducers/editor-tab.ts";
import type { AppStore } from "../../reducers/store.ts";
import { AddonHooks } from "../addon-hooks.ts";
import { answerKey } from "../keys.ts";
import { isDeletionLast, restoreDeletion, whenRestored } from "./restore-deletion.ts";

const isTextField = (element: EventTarget | null): boolean =>
  element instanceof HTMLElement && (element.isContentEditable || element.matches("input, textarea, select"));

/**
 * Ctrl+Z takes back what the user has changed last, or nothing: after a slip elsewhere it must not take blocks out of a
 * script. What the tabs do with the key comes after this.
 */
export function answerUndoKey(store: AppStore): () => void {
  /** Whether scripts on screen have changed last. */
  const isCodeLast = () => {
    const { editorTab, lastChange, vm } = store.getState().zorbelGui;
    const isHere = typeof lastChange === "object" ? lastChange.notIn !== vm.editingTarget?.id : lastChange === "code";
    return isHere && editorTab.activeTabIndex === BLOCKS_TAB_INDEX;
  };
  const stepBack = () => {
    if (isDeletionLast(store)) restoreDeletion(store);
    else if (isCodeLast()) AddonHooks.blocklyWorkspace?.undo(false);
  };
  const act = (isRedo: boolean, { altKey, repeat, target }: KeyboardEvent) => {
    if (altKey || isTextField(target) || isTextField(document.activeElement)) return false;
    const { editorTab, mode, vm } = store.getState().zorbelGui;
    const isBusy = AddonHooks.blocklyWorkspace?.isDragging() || isDialogOpen();
    if (mode.isFullScreen || mode.isPlayerOnly || isBusy) return false;
    const coming = whenRestored();
    if (coming) {
      // Who presses it again means what was done before that. A key that is held would go on for long.
      if (!isRedo && !repeat) void coming.then((isStillOpen) => isStillOpen && stepBack());
      return;
    }
    // The last edit may be on its way.
    vm.runtime.flushWorkspace();
    if (isDeletionLast(store) && !isRedo) return restoreDeletion(store);
    return !isCodeLast() && editorTab.activeTabIndex === BLOCKS_TAB_INDEX;
  };
  const stops = [
    answerKey("undo", (event) => act(event.shiftKey, event)),
    answerKey("redo", (event) => act(true, event)),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
