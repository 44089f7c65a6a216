import { msg } from "../texts.ts";

/** What the rules for ranges need to know of a block in the code area. */
export interface RangeBlock {
  id: string;
  getRootBlock(): RangeBlock;
  getNextBlock(): RangeBlock | null;
}

export type RangeValidation =
  | { valid: false; reason: string }
  | { valid: true; blocks: RangeBlock[]; topBlockId: string; startBlockId: string; endBlockId: string };

/** Blocks that a rectangle has met are a range when they follow each other in one stack. */
export function validateBlockRange(hits: readonly RangeBlock[]): RangeValidation {
  const refuse = (reason: string): RangeValidation => ({ valid: false, reason: msg(reason) });
  const scripts = new Set(hits.map((block) => block.getRootBlock()));
  if (scripts.size > 1) return refuse("blocks.several-scripts");
  const [top = null] = scripts;
  const chain: RangeBlock[] = [];
  for (let block = top; block; block = block.getNextBlock()) chain.push(block);
  const areHit = chain.map((block) => hits.includes(block));
  const [first, last] = [areHit.indexOf(true), areHit.lastIndexOf(true)];
  const blocks = chain.slice(first, last + 1);
  if (!top || first < 0) return refuse("blocks.none");
  if (areHit.slice(first, last).includes(false)) return refuse("blocks.gap");
  return { valid: true, blocks, topBlockId: top.id, startBlockId: blocks[0]!.id, endBlockId: blocks.at(-1)!.id };
}
