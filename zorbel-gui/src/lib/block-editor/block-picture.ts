import type { BlockSvg } from "blockly/core";
import type { Kit } from "#block-kit/index.ts";

/** A block with all that is inside and below it, as it looks in its workspace. */
export interface BlockPicture {
  /** Goes into an SVG element of this size. */
  drawing: SVGElement;
  width: number;
  height: number;
}

export function copyBlockPicture(block: BlockSvg, margin: number): BlockPicture {
  // Copied first, since that draws scripts that were never in view.
  const drawing = (block as InstanceType<Kit["BlockSvg"]>).copyDrawing();
  const { left, top, right, bottom } = block.getBoundingRectangle();
  const { x, y } = block.getRelativeToSurfaceXY();
  drawing.setAttribute("transform", `translate(${x - left + margin}, ${y - top + margin})`);
  return { drawing, width: right - left + 2 * margin, height: bottom - top + 2 * margin };
}
