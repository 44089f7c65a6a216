import type * as Blockly from "blockly/core";
import { drawInPlace } from "../blocks/build.ts";
import { holdComments } from "../comments/block-comment.ts";
import type { WorkspaceComment } from "../comments/comment.ts";
import { BlockDragger } from "../drag/block-dragger.ts";
import { FieldTextInput } from "../fields/field-text-input.ts";
import { kit } from "../kit.ts";
import { editedPrototype } from "../procedures/edit.ts";
import type { Toolbox } from "../toolbox/toolbox.ts";

declare module "../kit.ts" {
  interface Kit {
    showEditsOfOthers: typeof showEditsOfOthers;
    heldBlock: typeof heldBlock;
  }
}

/** The block that hangs at the pointer, the one into which the user is typing, or the custom block in the dialog. */
export interface HeldBlock {
  id: string;
  isDragged: boolean;
}

/** An event in its written form. */
export interface WrittenEvent {
  type: string;
}
type EventJson = Record<string, unknown> & WrittenEvent;
type GestureWorkspace = Blockly.WorkspaceSvg & {
  currentGesture_: { getCurrentDragger(): unknown } | null;
};

const blockDragger = (workspace: Blockly.WorkspaceSvg): BlockDragger | null => {
  const dragger = (workspace as GestureWorkspace).currentGesture_?.getCurrentDragger();
  return dragger instanceof BlockDragger ? dragger : null;
};

export function heldBlock(workspace: Blockly.WorkspaceSvg): HeldBlock | null {
  const dragged = blockDragger(workspace)?.block;
  if (dragged) return { id: dragged.id, isDragged: true };
  const edited = FieldTextInput.edited?.getSourceBlock();
  const id = edited?.workspace === workspace ? edited.id : editedPrototype(workspace);
  return id === null ? null : { id, isDragged: false };
}

function show(event: EventJson, workspace: Blockly.WorkspaceSvg, dragger: BlockDragger | null): void {
  const { blockId, commentId, element, name, newCoordinate, newContents, newValue, type } = event;
  if (type === "change" && element === "field") {
    const field = workspace.getBlockById(String(blockId))?.getField(String(name));
    if (field instanceof FieldTextInput) field.takeFromOthers(String(newValue));
    else field?.setValue(newValue);
  } else if (type === "comment_change") {
    const comment = workspace.getCommentById(String(commentId)) as unknown as WorkspaceComment | null;
    comment?.takeFromOthers(newContents as { text?: string });
  } else if (type === "delete") {
    // Nobody here has done anything, so he is shown where something goes.
    workspace.getBlockById(String(blockId))?.dispose(false, true);
  } else if (dragger && type === "move" && blockId === dragger.block.id && newCoordinate) {
    // Where the script in the user's hand stands is for him to say, unless he thinks better of it.
    dragger.goBackTo(newCoordinate as Blockly.utils.Coordinate);
  } else kit.Events.fromJson(event, workspace).run(true);
}

const customBlocks = (workspace: Blockly.WorkspaceSvg): string =>
  workspace
    .getBlocksByType("procedures_prototype")
    .map(({ id }) => id)
    .join();

/**
 * Shows what others have done to the scripts. Neither listeners nor undo hear of it, and whatever the user is busy with
 * goes on: his drag, his typing, his view.
 */
export function showEditsOfOthers(workspace: Blockly.WorkspaceSvg, written: readonly WrittenEvent[]): void {
  const events = written as readonly EventJson[];
  const dragger = blockDragger(workspace);
  const definitions = customBlocks(workspace);
  // The marker stands between blocks that may have to move. The next movement shows it again.
  dragger?.forgetConnection();
  kit.Events.disable();
  workspace.setResizesEnabled(false);
  try {
    holdComments(() => {
      for (const event of events) show(event, workspace, dragger);
      drawInPlace();
    });
  } finally {
    if (!dragger) workspace.setResizesEnabled(true);
    kit.Events.enable();
  }
  // It may have got other blocks, to which it must not snap.
  if (dragger && !dragger.block.isDeadOrDying()) dragger.block.setDragging(true);
  FieldTextInput.edited?.stayInPlace();
  const concernsPalette = events.some(({ type, element }) => type.startsWith("var_") || element === "mutation");
  if (concernsPalette || definitions !== customBlocks(workspace)) {
    (workspace.getToolbox() as Toolbox | null)?.requestRefresh();
  }
}

export function installEditsOfOthers(): void {
  kit.showEditsOfOthers = showEditsOfOthers;
  kit.heldBlock = heldBlock;
}
