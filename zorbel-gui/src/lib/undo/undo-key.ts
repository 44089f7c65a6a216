import { BLOCKS_TAB_INDEX } from "../../reducers/editor-tab.ts";
import type { AppStore } from "../../reducers/store.ts";
import { AddonHooks } from "../addon-hooks.ts";
import { restoreDeletion } from "./restore-deletion.ts";

const [Y, Z] = [89, 90];

const isTextField = (element: EventTarget | null): boolean =>
  element instanceof HTMLElement && (element.isContentEditable || element.matches("input, textarea, select"));

/**
 * Ctrl+Z takes back what the user has changed last, or nothing: after a slip elsewhere it must not take blocks out of a
 * script. The tabs answer to the key themselves, so this comes before them.
 */
export function installUndoKey(store: AppStore): () => void {
  const handleKeyDown = (event: KeyboardEvent) => {
    const { altKey, ctrlKey, keyCode, metaKey, shiftKey, target } = event;
    if (!(ctrlKey || metaKey) || altKey || (keyCode !== Z && keyCode !== Y)) return;
    if (isTextField(target) || isTextField(document.activeElement)) return;
    const { editorTab, mode, vm } = store.getState().zorbelGui;
    const isBusy = AddonHooks.blocklyWorkspace?.isDragging() || document.querySelector('[aria-modal="true"]');
    if (mode.isFullScreen || mode.isPlayerOnly || isBusy) return;
    // The last edit may be on its way.
    vm.runtime.flushWorkspace();
    const { lastChange } = store.getState().zorbelGui;
    const isCode =
      typeof lastChange === "object" ? lastChange.sharedFrom !== vm.editingTarget?.id : lastChange === "code";
    if (lastChange === "deletion" && keyCode === Z && !shiftKey) restoreDeletion(store);
    else if (isCode || editorTab.activeTabIndex !== BLOCKS_TAB_INDEX) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  document.addEventListener("keydown", handleKeyDown, true);
  return () => document.removeEventListener("keydown", handleKeyDown, true);
}
