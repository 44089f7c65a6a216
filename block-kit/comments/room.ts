import type * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { rowsOf } from "../blocks/places.ts";
import { kit } from "../kit.ts";
import { commentsOf, type WorkspaceComment } from "./comment.ts";
import { wayToFreePlace } from "./free-place.ts";

const boxOf = (comment: WorkspaceComment) => comment.getBoundingRectangle();

const commentsIn = (script: BlockSvg): WorkspaceComment[] =>
  script.getDescendants(false).flatMap((block) => (block.comment as WorkspaceComment | null) ?? []);

/** Moves the comments of a copied script that lie on others, or under them, to a free place. */
export function makeRoomForComments(script: BlockSvg): void {
  const own = new Set(commentsIn(script));
  if (!own.size) return;
  // Blocks that it has just joined may still push it away.
  kit.renderNow(script.workspace);
  const taken = [...commentsOf(script.workspace).values()].filter((comment) => !own.has(comment)).map(boxOf);
  const code = rowsOf(script.getRootBlock());
  for (const comment of own) {
    const box = boxOf(comment);
    if (!taken.some((other) => other.intersects(box))) continue;
    const side = (box.left + box.right) / 2 < (comment.iconXY_?.x ?? box.left) ? -1 : 1;
    const { x, y } = wayToFreePlace(box, code, taken, side);
    comment.moveBy(x, y);
    taken.push(boxOf(comment));
  }
}

/** Moves the free comments that lie on scripts, or on the comments of these, beside them. */
export function makeRoomForScripts(workspace: Blockly.WorkspaceSvg): void {
  const free = [...commentsOf(workspace).values()].filter((comment) => !comment.block_);
  if (!free.length) return;
  const scripts = workspace.getTopBlocks(false) as BlockSvg[];
  const code = scripts.flatMap(rowsOf);
  const taken = scripts.flatMap(commentsIn).map(boxOf);
  for (const comment of free) {
    const { x, y } = wayToFreePlace(boxOf(comment), code, taken, workspace.RTL ? -1 : 1);
    if (x || y) comment.moveBy(x, y);
    taken.push(boxOf(comment));
  }
}
