import type { StandaloneBlocks } from "#runtime/machine/scripts.ts";
import type { BlockRecord } from "#runtime/model/records.ts";
import type { WorkspaceView } from "../../reducers/workspace-metrics.ts";
import { BLOCKS_DEFAULT_SCALE } from "../layout-constants.ts";

/** The block that says where the script lies. */
export function findTopBlock(script: StandaloneBlocks): BlockRecord | undefined {
  const blocks = Array.isArray(script) ? script : script.blocks;
  return blocks.find((block) => block.topLevel);
}

/** Distance from the corner of the view, in screen pixels. */
const MARGIN = 30;

/** Puts a script, in place, where the target's code area was left, into the corner where reading starts. */
export function positionScriptForTarget(script: StandaloneBlocks, view?: WorkspaceView): StandaloneBlocks {
  const { scrollX, scrollY, scale } = view ?? { scrollX: 0, scrollY: 0, scale: BLOCKS_DEFAULT_SCALE };
  const top = findTopBlock(script);
  if (top) {
    top.x = (MARGIN - scrollX) / scale;
    top.y = (MARGIN - scrollY) / scale;
  }
  return script;
}
