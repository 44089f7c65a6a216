import type * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import type { WorkspaceComment } from "../comments/comment.ts";
import { makeRoomForScripts } from "../comments/room.ts";
import { asOneStep } from "../one-step.ts";

/** Between two scripts. */
const GAP = 40;
/** Between the view's corner and the first script, in screen pixels. */
const MARGIN = 30;

/** Upper and lower edge of a script with the comments at its blocks. */
function spanOf(script: BlockSvg): { top: number; bottom: number } {
  const { y } = script.getRelativeToSurfaceXY();
  let [top, bottom] = [y, y + script.getHeightWidth().height];
  for (const { comment } of script.getDescendants(false)) {
    if (!comment) continue;
    const box = (comment as WorkspaceComment).getBoundingRectangle();
    top = Math.min(top, box.top);
    bottom = Math.max(bottom, box.bottom);
  }
  return { top, bottom };
}

/** Stands all scripts below one another in the order in which they lie, and shows the first; one undo step. */
export function cleanUp(this: Blockly.WorkspaceSvg): void {
  this.setResizesEnabled(false);
  try {
    asOneStep(() => {
      let y = 0;
      for (const script of this.getTopBlocks(true) as BlockSvg[]) {
        if (!script.isMovable()) continue;
        const place = script.getRelativeToSurfaceXY();
        const { top, bottom } = spanOf(script);
        script.moveBy(-place.x, y - top);
        y += bottom - top + GAP;
      }
      makeRoomForScripts(this);
    });
  } finally {
    this.setResizesEnabled(true);
  }
  const { viewWidth } = this.getMetrics();
  this.scroll(this.RTL ? viewWidth - MARGIN : MARGIN, MARGIN);
}
