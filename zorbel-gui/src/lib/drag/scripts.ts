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

/** How far a script stands from another one that lies in its place, in units of the code area. */
const OFFSET = 40;

/**
 * Puts a script, in place, where the target's code area was left, into the corner where reading starts. It must not
 * cover another one of those that are there.
 */
export function positionScriptForTarget(
  script: StandaloneBlocks,
  view?: WorkspaceView,
  others: readonly Pick<BlockRecord, "x" | "y">[] = [],
): StandaloneBlocks {
  const { scrollX, scrollY, scale } = view ?? { scrollX: 0, scrollY: 0, scale: BLOCKS_DEFAULT_SCALE };
  const top = findTopBlock(script);
  if (top) {
    top.x = (MARGIN - scrollX) / scale;
    top.y = (MARGIN - scrollY) / scale;
    while (others.some(({ x = 0, y = 0 }) => Math.abs(x - top.x!) < 1 && Math.abs(y - top.y!) < 1)) {
      top.x += OFFSET;
      top.y += OFFSET;
    }
  }
  return script;
}
