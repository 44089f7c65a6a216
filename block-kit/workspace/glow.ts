import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import type { PathObject } from "../render/path-object.ts";
import type { Constants } from "../render/renderer.ts";

/** What is not read yet is not in view either. */
const find = (workspace: Blockly.WorkspaceSvg, id: string) =>
  Blockly.Workspace.prototype.getBlockById.call(workspace, id) as BlockSvg | null;

function setGlow(block: BlockSvg | null, on: boolean): void {
  if (!block) return;
  const { stackGlowFilterId } = block.workspace.getRenderer().getConstants() as Constants;
  (block.pathObject as PathObject).setGlow(on ? stackGlowFilterId : null);
}

/** Lights up one block; nothing for an unknown id. */
export function glowBlock(this: Blockly.WorkspaceSvg, id: string, on: boolean): void {
  setGlow(find(this, id), on);
}

/** Lights up the whole script of a block while it runs. */
export function glowStack(this: Blockly.WorkspaceSvg, id: string, on: boolean): void {
  setGlow(find(this, id)?.getRootBlock() ?? null, on);
}
