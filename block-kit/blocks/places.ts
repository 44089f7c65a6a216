import * as Blockly from "blockly/core";
import type { BlockSvg } from "./block-svg.ts";

const { Coordinate, Rect } = Blockly.utils;

/** Where a script and all blocks in and below it stand on the surface. */
export function placesIn(script: BlockSvg): Map<BlockSvg, Blockly.utils.Coordinate> {
  const places = new Map([[script, script.getRelativeToSurfaceXY()]]);
  // Parents come before their children, so each place is one sum.
  for (const block of script.getDescendants(false).slice(1)) {
    places.set(block, Coordinate.sum(places.get(block.getParent() as BlockSvg)!, block.relativeCoords));
  }
  return places;
}

/** The boxes of a script's commands, each without what stands out of its mouths. */
export function rowsOf(script: BlockSvg): Blockly.utils.Rect[] {
  const rows: Blockly.utils.Rect[] = [];
  for (const [block, { x, y }] of placesIn(script)) {
    if (block.outputConnection && block !== script) continue;
    const left = block.RTL ? x - block.childlessWidth : x;
    rows.push(new Rect(y - block.hatHeight(), y + block.height, left, left + block.childlessWidth));
  }
  return rows;
}
