import * as Blockly from "blockly/core";
import { holdComments } from "../comments/block-comment.ts";
import type { BlockSvg } from "./block-svg.ts";
import { forgetArrivals } from "./upkeep.ts";

let depth = 0;

let still = false;

/** Draws what waits and leaves scripts that overlap where they are: what undo brings back has stood there before. */
export function drawInPlace(): void {
  still = true;
  try {
    Blockly.renderManagement.triggerQueuedRenders();
  } finally {
    still = false;
  }
}

export const isStill = (): boolean => still;

/** While blocks are being built, nothing of them is drawn or queued for drawing. */
export function building<T>(act: () => T): T {
  depth++;
  try {
    return act();
  } finally {
    depth--;
  }
}

export const isBuilding = (): boolean => depth > 0;

/**
 * Draws a fresh script at once, or marks it for later while the workspace draws only what is in view.
 * Children come before their parents, whose size depends on them.
 */
export function drawBlocks(top: BlockSvg): void {
  const workspace = top.workspace as Blockly.WorkspaceSvg & { deferBlockRendering_?: boolean };
  if (!workspace.rendered) {
    for (const block of top.getDescendants(false)) block.initModel();
    return;
  }
  if (workspace.deferBlockRendering_) {
    top.deferredRenderPending_ = true;
    return;
  }
  drawNow(top);
}

export function drawNow(top: BlockSvg): void {
  top.deferredRenderPending_ = false;
  const blocks = top.getDescendants(false).reverse();
  holdComments(() => {
    for (const block of blocks) block.initSvg();
    for (const block of blocks) block.renderEfficiently();
    top.updateComponentLocations(top.getRelativeToSurfaceXY());
  });
  // It stands where it was stored.
  forgetArrivals(top);
  top.workspace.resizeContents();
}
