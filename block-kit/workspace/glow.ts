import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import type { PathObject } from "../render/path-object.ts";
import type { Constants } from "../render/renderer.ts";

/** What is not read yet is not in view either. */
const find = (workspace: Blockly.WorkspaceSvg, id: string) =>
  Blockly.Workspace.prototype.getBlockById.call(workspace, id) as BlockSvg | null;

/** Lights up a block with all that hangs on it, in whichever script it is by then; nothing for an unknown id. */
export function glow(this: Blockly.WorkspaceSvg, id: string, on: boolean): void {
  const block = find(this, id);
  if (!block) return;
  const { stackGlowFilterId } = block.workspace.getRenderer().getConstants() as Constants;
  (block.pathObject as PathObject).setGlow(on ? stackGlowFilterId : null);
}
