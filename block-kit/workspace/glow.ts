import type * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import type { PathObject } from "../render/path-object.ts";
import type { Constants } from "../render/renderer.ts";

function setGlow(block: BlockSvg | null, on: boolean): void {
  if (!block) return;
  const { stackGlowFilterId } = block.workspace.getRenderer().getConstants() as Constants;
  (block.pathObject as PathObject).setGlow(on ? stackGlowFilterId : null);
}

/** Lights up one block; nothing for an unknown id. */
export function glowBlock(this: Blockly.WorkspaceSvg, id: string, on: boolean): void {
  setGlow(this.getBlockById(id) as BlockSvg | null, on);
}

/** Lights up the whole script of a block while it runs. */
export function glowStack(this: Blockly.WorkspaceSvg, id: string, on: boolean): void {
  setGlow((this.getBlockById(id) as BlockSvg | null)?.getRootBlock() ?? null, on);
}
