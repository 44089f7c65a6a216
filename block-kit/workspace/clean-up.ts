import type * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { asOneStep } from "../one-step.ts";

/** Between two scripts. */
const GAP = 40;
/** Between the view's corner and the first script, in screen pixels. */
const MARGIN = 30;

/** Lower edge of a script with the comments at its blocks. */
function bottomOf(script: BlockSvg): number {
  const comments = script.getDescendants(false).flatMap((block) => (block as BlockSvg).comment ?? []);
  const bottoms = comments.map((comment) => comment.getXY().y + (comment.isMinimized() ? 0 : comment.getSize().height));
  return Math.max(script.getRelativeToSurfaceXY().y + script.getHeightWidth().height, ...bottoms);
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
        const height = bottomOf(script) - place.y;
        script.moveBy(-place.x, y - place.y);
        y += height + GAP;
      }
    });
  } finally {
    this.setResizesEnabled(true);
  }
  const { viewWidth } = this.getMetrics();
  this.scroll(this.RTL ? viewWidth - MARGIN : MARGIN, MARGIN);
}
