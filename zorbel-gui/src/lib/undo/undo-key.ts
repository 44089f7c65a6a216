import { BLOCKS_TAB_INDEX } from "../../reducers/editor-tab.ts";
import type { AppStore } from "../../reducers/store.ts";
import { AddonHooks } from "../addon-hooks.ts";
import { answerKey } from "../keys.ts";
import { restoreDeletion } from "./restore-deletion.ts";

const isTextField = (element: EventTarget | null): boolean =>
  element instanceof HTMLElement && (element.isContentEditable || element.matches("input, textarea, select"));

/**
 * Ctrl+Z takes back what the user has changed last, or nothing: after a slip elsewhere it must not take blocks out of a
 * script. What the tabs do with the key comes after this.
 */
export function answerUndoKey(store: AppStore): () => void {
  const act = (isRedo: boolean, { altKey, target }: KeyboardEvent) => {
    if (altKey || isTextField(target) || isTextField(document.activeElement)) return false;
    const { editorTab, mode, vm } = store.getState().zorbelGui;
    const isBusy = AddonHooks.blocklyWorkspace?.isDragging() || document.querySelector('[aria-modal="true"]');
    if (mode.isFullScreen || mode.isPlayerOnly || isBusy) return false;
    // The last edit may be on its way.
    vm.runtime.flushWorkspace();
    const { lastChange } = store.getState().zorbelGui;
    if (lastChange === "deletion" && !isRedo) return restoreDeletion(store);
    const isCode =
      typeof lastChange === "object" ? lastChange.sharedFrom !== vm.editingTarget?.id : lastChange === "code";
    return !isCode && editorTab.activeTabIndex === BLOCKS_TAB_INDEX;
  };
  const stops = [
    answerKey("undo", (event) => act(event.shiftKey, event)),
    answerKey("redo", (event) => act(true, event)),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
