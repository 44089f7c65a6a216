import * as Blockly from "blockly/core";
import { holdComments } from "../comments/block-comment.ts";
import type { Renderer } from "../render/renderer.ts";
import type { CullingWorkspace } from "../workspace/culling.ts";
import type { BlockSvg } from "./block-svg.ts";
import { isMouth } from "./kept.ts";
import { forgetArrivals } from "./upkeep.ts";
import { isLong } from "./walk.ts";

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

/** A block with all inside and below it, parents first. Long stacks are walked in a loop. */
export function blocksIn<T extends Blockly.Block>(top: T, ordered = false): T[] {
  const found: T[] = [];
  const waiting = [top];
  while (waiting.length) {
    const block = waiting.pop()!;
    found.push(block);
    const children = block.getChildren(ordered) as T[];
    for (let i = children.length - 1; i >= 0; i--) waiting.push(children[i]!);
  }
  return found;
}

/** Draws of a fresh script what is in view, or marks it for later while many are made. */
export function drawBlocks(top: BlockSvg): void {
  const workspace = top.workspace as Blockly.WorkspaceSvg & { deferBlockRendering_?: boolean };
  if (!workspace.rendered) {
    for (const block of top.getDescendants(false)) block.initModel();
    return;
  }
  if (workspace.deferBlockRendering_) top.deferredRenderPending_ = true;
  else if (isLong(top)) {
    top.deferredRenderPending_ = true;
    (workspace as unknown as CullingWorkspace).renderVisibleTopBlocks();
  } else drawNow(top);
}

/** Draws what is not drawn yet of a script. */
export function drawNow(top: BlockSvg): void {
  top.deferredRenderPending_ = false;
  draw(top, top.getDescendants(false));
  top.workspace.resizeContents();
}

/** Draws a script outside the page, where it costs the browser nothing. Whoever shows it puts it there. */
export function drawAside(top: BlockSvg): void {
  if (!top.getSvgRoot().parentNode) document.createDocumentFragment().append(top.getSvgRoot());
  top.deferredRenderPending_ = false;
  draw(top, top.getDescendants(false));
}

/** Draws one command with what its slots hold. Those in its mouths are rows of their own. */
export function drawRow(row: BlockSvg): void {
  const blocks = [row];
  // The list grows while it is read.
  for (const block of blocks) {
    for (const input of block.inputList) {
      const inside = isMouth(input) ? null : (input.connection?.targetBlock() as BlockSvg | null);
      if (inside) blocks.push(inside);
    }
  }
  draw(row, blocks);
}

/** Parents stand before their children in the list, and are drawn after them, since their size depends on these. */
function draw(first: BlockSvg, blocks: readonly BlockSvg[]): void {
  const fresh = blocks.filter((block) => !block.initialized).reverse();
  holdComments(() => {
    for (const block of fresh) block.initSvg();
    for (const block of fresh) block.renderEfficiently();
    first.updateComponentLocations(first.getRelativeToSurfaceXY());
  });
  // It stands where it was stored.
  forgetArrivals(first.getRootBlock());
}

/**
 * Gives the blocks of a script their sizes and places before they are drawn. Heights are exact, so that the rows
 * that are drawn first stand where they belong.
 */
export function measureScript(top: BlockSvg): void {
  if (top.isMeasured_) return;
  top.isMeasured_ = true;
  const renderer = top.workspace.getRenderer() as Renderer;
  for (const block of blocksIn(top).reverse()) if (!block.initialized) renderer.measure(block);
  holdComments(() => top.updateComponentLocations(top.getRelativeToSurfaceXY()));
}
