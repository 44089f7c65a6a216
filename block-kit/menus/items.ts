/*
 * Builds the item lists of the right-click menus for blocks and for the empty code area; opening
 * the menu is left to the caller. The list of a block begins with the items of its variable or
 * list, which the palette also uses on their own. Labels and enabled states are fixed when a list
 * is built, while the callbacks do their work when a row is chosen.
 */
import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { blocksIn } from "../blocks/build.ts";
import { topsOf } from "../blocks/unread.ts";
import type { WorkspaceComment } from "../comments/comment.ts";
import { kit } from "../kit.ts";
import { asOneStep } from "../one-step.ts";
import { deleteByHand } from "../procedures/delete.ts";
import type { ContextMenuItem } from "./context-menu.ts";

const { Msg } = Blockly;

/**
 * Places count from 1, so "Delete %1 blocks" with the value 3 becomes "Delete 3 blocks". The
 * replacement is a function so that a name containing `$&` goes in literally.
 */
const fill = (text: string, ...values: unknown[]): string =>
  text.replace(/%(\d)/g, (_, place) => String(values[Number(place) - 1]));

/** What can be done with the variable or list that a reporter shows. */
export function variableItems(block: BlockSvg): ContextMenuItem[] {
  const isList = block.type === "data_listcontents";
  if (!isList && block.type !== "data_variable") return [];
  const field = block.getField(isList ? "LIST" : "VARIABLE");
  const id = String(field?.getValue() ?? "");
  // The palette's blocks show variables of the code area.
  const workspace = block.workspace.targetWorkspace ?? block.workspace;
  const variable = workspace.getVariableMap().getVariableById(id);
  // An id that the code area's map doesn't know gives no items rather than ones that act on
  // nothing.
  if (!variable) return [];
  const name = variable.getName();
  return [
    {
      text: isList ? Msg.RENAME_LIST : Msg.RENAME_VARIABLE,
      callback: () => kit.Variables.renameVariable(workspace, variable as never),
    },
    {
      text: fill(isList ? Msg.DELETE_LIST : Msg.DELETE_VARIABLE, name),
      callback: () => (workspace as unknown as { deleteVariableById(id: string): void }).deleteVariableById(id),
    },
  ];
}

/** The menu of a block in the code area. */
export function blockItems(block: BlockSvg, event: Event): ContextMenuItem[] {
  const items = variableItems(block);
  const copyable = block.isDeletable() && block.isMovable();
  // The line above is drawn only when variable items come before it.
  items.push({
    text: Msg.DUPLICATE_BLOCK,
    enabled: copyable,
    separator: items.length > 0,
    callback: () => kit.Clipboard.duplicate(block, event as PointerEvent),
  });
  if (block.workspace.options.comments && block.isEditable()) {
    // Read once, so that the label and the action agree for as long as the menu is open.
    const commented = !!block.comment;
    items.push({
      text: commented ? Msg.REMOVE_COMMENT : Msg.ADD_COMMENT,
      callback: () =>
        asOneStep(() => {
          // Null takes the comment away and leaves nothing to edit; the empty text makes one,
          // which then opens for writing.
          block.setCommentText(commented ? null : "");
          (block.comment as WorkspaceComment | null)?.edit();
        }),
    });
  }
  items.push({
    text: Msg.DELETE_BLOCK,
    enabled: block.isDeletable(),
    callback: () => deleteByHand(block, true),
  });
  return items;
}

/**
 * Just the top block is asked, so an undeletable block further down goes with its stack.
 */
const deletableBlocks = (workspace: Blockly.WorkspaceSvg): BlockSvg[] =>
  topsOf(workspace).filter((block) => block.isDeletable());

/** Asks before many blocks go at once. */
function deleteAll(workspace: Blockly.WorkspaceSvg): void {
  // Gathered anew at the click, since blocks may have come or gone while the menu was open.
  const tops = deletableBlocks(workspace);
  const count = countBlocks(tops);
  if (count > 1 && !confirm(fill(Msg.DELETE_ALL_BLOCKS, count))) return;
  asOneStep(() => {
    // The false lets the blocks below go too, instead of joining them to what was above. `tops` is
    // a filtered copy, so disposing doesn't disturb the loop.
    for (const block of tops) block.dispose(false, true);
  });
}

/** None has to be read for that. */
const countBlocks = (tops: readonly BlockSvg[]): number =>
  tops
    .flatMap((top) => blocksIn(top))
    .reduce((count, block) => count + (block.unread_?.blocks ?? (block.isShadow() ? 0 : 1)), 0);

/** The menu of the empty code area. */
export function workspaceItems(workspace: Blockly.WorkspaceSvg, event: MouseEvent): ContextMenuItem[] {
  const tops = deletableBlocks(workspace);
  const count = countBlocks(tops);
  const items: ContextMenuItem[] = [
    { text: Msg.UNDO, enabled: workspace.getUndoStack().length > 0, callback: () => workspace.undo(false) },
    { text: Msg.REDO, enabled: workspace.getRedoStack().length > 0, callback: () => workspace.undo(true) },
    { text: Msg.CLEAN_UP, enabled: tops.length > 0, separator: true, callback: () => workspace.cleanUp() },
  ];
  if (workspace.options.comments) {
    items.push({ text: Msg.ADD_COMMENT, callback: () => kit.WorkspaceComment.addAt(workspace, event) });
  }
  // With a count of 1 the label is the singular one; with 0 the row shows the number 0 and is
  // disabled.
  items.push({
    text: count === 1 ? Msg.DELETE_BLOCK : fill(Msg.DELETE_X_BLOCKS, count),
    enabled: count > 0,
    separator: true,
    callback: () => deleteAll(workspace),
  });
  return items;
}
