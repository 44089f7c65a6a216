import type { BlockSvg } from "blockly/core";
import type { Kit } from "#block-kit/index.ts";

/** Blocks with all that is inside and below them, as they look in their workspace. */
export interface BlockPicture {
  /** Goes into an SVG element of this size. */
  drawing: SVGElement;
  width: number;
  height: number;
}

/** Draws blocks of one workspace, each at its place beside the others. */
export function copyBlockPicture(blocks: readonly BlockSvg[], margin: number): BlockPicture {
  // Copied first, since that draws scripts that were never in view.
  const copies = blocks.map((block) => (block as InstanceType<Kit["BlockSvg"]>).copyDrawing());
  const boxes = blocks.map((block) => block.getBoundingRectangle());
  const left = Math.min(...boxes.map((box) => box.left)) - margin;
  const top = Math.min(...boxes.map((box) => box.top)) - margin;
  for (const [i, copy] of copies.entries()) {
    const { x, y } = blocks[i]!.getRelativeToSurfaceXY();
    copy.setAttribute("transform", `translate(${x - left}, ${y - top})`);
  }
  const drawing = document.createElementNS("http://www.w3.org/2000/svg", "g");
  drawing.append(...copies);
  return {
    drawing,
    width: Math.max(...boxes.map(({ right }) => right)) + margin - left,
    height: Math.max(...boxes.map(({ bottom }) => bottom)) + margin - top,
  };
}
