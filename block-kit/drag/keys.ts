/*
 * Listens for keys on the whole page and turns them into edits of the main workspace. A key first
 * gets the chance to end a running drag, then is left to text fields, and after that closes
 * popups, deletes the selected block or runs an entry of the shortcut table. The listener looks up
 * the handler on the kit at each press, so a handler put there later takes over.
 */
import * as Blockly from "blockly/core";
import { isDialogOpen } from "#runtime/util/element.ts";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { kit } from "../kit.ts";
import { deleteByHand } from "../procedures/delete.ts";
import type { Gesture } from "./gesture.ts";

declare module "../kit.ts" {
  interface Kit {
    onKeyDown_(event: KeyboardEvent): void;
  }
}

const isTextField = (target: EventTarget | null): boolean =>
  target instanceof HTMLElement && (target.isContentEditable || target.matches("input, textarea, select"));

const selectedBlock = (): BlockSvg | null => {
  const selected = Blockly.common.getSelected();
  return selected instanceof Blockly.BlockSvg && !selected.isInFlyout ? (selected as BlockSvg) : null;
};

const UNDO = 90;

/** With Ctrl or Cmd, by key code. Each tells whether it did something. */
const shortcuts: Record<number, (workspace: Blockly.WorkspaceSvg, shift: boolean) => boolean> = {
  67: () => {
    const block = selectedBlock();
    // A selected block that cannot be copied leaves the clipboard alone, yet the key counts as
    // used, so the browser's own copy is held back as well.
    if (block?.isDeletable() && block.isMovable()) kit.Clipboard.copy(block, { below: true });
    return !!block;
  },
  88: () => {
    const block = selectedBlock();
    if (!block?.isDeletable() || !block.isMovable()) return false;
    kit.Clipboard.cut(block);
    return true;
  },
  86: () => kit.Clipboard.paste() !== null,
  [UNDO]: (workspace, shift) => {
    kit.hideChaff();
    // Events still queued are handed on before the undo, so that the latest edit is among the
    // steps it can take back.
    kit.Events.flush();
    workspace.undo(shift);
    return true;
  },
  89: (workspace) => {
    kit.hideChaff();
    kit.Events.flush();
    workspace.undo(true);
    return true;
  },
};

const ESCAPE = 27;
const BACKSPACE = 8;
const DELETE = 46;

/** The one key listener, for the whole page: add-ons send it events of their own. */
function onKeyDown_(event: KeyboardEvent): void {
  const workspace = kit.getMainWorkspace();
  if (!workspace || event.defaultPrevented) return;
  // Shift is left out because with it the same key means redo, which does not end a drag.
  const isUndo = event.keyCode === UNDO && (event.ctrlKey || event.metaKey) && !event.shiftKey && !event.altKey;
  // Left alone, the browser would undo what was last typed somewhere.
  if ((event.keyCode === ESCAPE || isUndo) && workspace.isDragging()) {
    (workspace.currentGesture_ as unknown as Gesture | null)?.takeBack();
    event.preventDefault();
    return;
  }
  // An event made up by an add-on may have another target than the element with the focus, so both
  // are asked.
  if (isTextField(event.target) || isTextField(document.activeElement)) return;
  if (event.keyCode === ESCAPE) {
    kit.hideChaff();
    return;
  }
  const hidden = !workspace.isVisible() || !workspace.getParentSvg().getClientRects().length;
  if (hidden || workspace.isReadOnly() || workspace.isDragging() || isDialogOpen()) return;
  if (event.keyCode === BACKSPACE || event.keyCode === DELETE) {
    const block = selectedBlock();
    if (!block?.isDeletable()) return;
    kit.hideChaff();
    deleteByHand(block, true);
    event.preventDefault();
    return;
  }
  if (!(event.ctrlKey || event.metaKey) || event.altKey) return;
  if (shortcuts[event.keyCode]?.(workspace, event.shiftKey)) event.preventDefault();
}

export function installKeys(): void {
  kit.onKeyDown_ = onKeyDown_;
  Blockly.ShortcutRegistry.registry.reset();
  document.addEventListener("keydown", (event) => kit.onKeyDown_(event));
}
