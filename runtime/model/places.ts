import type { Blocks } from "./blocks.ts";

/** Where a script stands in the code area. */
export interface Place {
  x: number;
  y: number;
}

/** From the corner of a script to that of a block that had to leave it. */
export const DISTANCE = 40;

/** The place of the script to which the block belongs, or one that far beside it. */
export function placeAt(blocks: Blocks, id: string, distance = 0): Place {
  const { x = 0, y = 0 } = blocks._blocks[blocks.getTopLevelScript(id) ?? ""] ?? {};
  return { x: x + distance, y: y + distance };
}

/** Whether a block is another one or hangs anywhere in or below it. */
export function isWithin(blocks: Blocks, id: string, outer: string): boolean {
  let block = blocks._blocks[id];
  // A damaged file may hold a circle of parents.
  for (let steps = 0; block && steps < 1e6; steps++) {
    if (block.id === outer) return true;
    block = blocks._blocks[block.parent ?? ""];
  }
  return false;
}
