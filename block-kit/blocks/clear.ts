import * as Blockly from "blockly/core";
import type { Gesture } from "../drag/gesture.ts";
import { FieldTextInput } from "../fields/field-text-input.ts";
import { emptyBlockLists, markGone } from "../seams.ts";
import type { BlockSvg } from "./block-svg.ts";
import { blocksIn } from "./build.ts";
import { forgetStandIn, topsOf } from "./unread.ts";

const blockOf = (owner: unknown): unknown => (owner instanceof Blockly.Field ? owner.getSourceBlock() : owner);

/** Blocks that somebody holds, or has a menu or an editor open on. */
function blocksInUse(workspace: Blockly.WorkspaceSvg): BlockSvg[] {
  const gesture = workspace.currentGesture_ as unknown as Gesture | null;
  const owners = [
    Blockly.getFocusManager().getFocusedNode(),
    Blockly.common.getSelected(),
    Blockly.DropDownDiv.getOwner(),
    FieldTextInput.edited,
    gesture?.startBlock_,
    gesture?.targetBlock_,
  ];
  return owners.map(blockOf).filter((block) => block instanceof Blockly.BlockSvg) as BlockSvg[];
}

/**
 * Takes all blocks away of which nobody has to hear. To take each out of every list would need as long as to make it, and
 * nothing of them is seen again.
 */
export function dropAllBlocks(workspace: Blockly.WorkspaceSvg): void {
  for (const block of blocksInUse(workspace)) {
    if (block.workspace === workspace && !block.isDeadOrDying()) block.getRootBlock().dispose();
  }
  for (const top of topsOf(workspace)) {
    for (const block of blocksIn(top)) {
      if (block.unread_) forgetStandIn(block);
      if (block.comment) for (const icon of block.getIcons()) icon.dispose();
      markGone(block);
    }
    top.getSvgRoot().remove();
  }
  emptyBlockLists(workspace);
}
