import type * as Blockly from "blockly/core";
import { endShift, shift } from "../workspace/shift.ts";
import { dragLayerOf } from "./seams.ts";

/**
 * The drawing above everything that carries dragged blocks. Whoever moves it to another place of the page
 * replaces `setBlocksAndShow`, which runs before the blocks go there, and `clearAndHide`, which runs after.
 */
export class BlockDragSurface {
  readonly SVG_: SVGSVGElement;

  constructor(workspace: Blockly.WorkspaceSvg) {
    this.SVG_ = dragLayerOf(workspace);
  }

  setBlocksAndShow(_blocks: SVGElement): void {
    this.SVG_.style.display = "block";
  }

  /** Shows what it carries so many pixels from where that is drawn. */
  shift(x: number, y: number): void {
    shift(this.SVG_, x, y);
  }

  endShift(): void {
    endShift(this.SVG_);
  }

  clearAndHide(_newSurface?: Element): void {
    this.SVG_.style.display = "";
  }
}

const surfaces = new WeakMap<Blockly.WorkspaceSvg, BlockDragSurface>();

export function getBlockDragSurface(this: Blockly.WorkspaceSvg): BlockDragSurface {
  let surface = surfaces.get(this);
  if (!surface) surfaces.set(this, (surface = new BlockDragSurface(this)));
  return surface;
}
