import type { BlockSvg } from "./block-svg.ts";
import { isMouth } from "./kept.ts";

/**
 * Of a script with this many commands only the rows near the view stand in the page: the browser's work on an edit or
 * a drag grows with everything that a script consists of.
 */
const LONG = 60;

/** The first commands in the mouths of a block. */
export const mouthsOf = (block: BlockSvg): BlockSvg[] =>
  block.inputList.flatMap((input) => (isMouth(input) && (input.connection?.targetBlock() as BlockSvg | null)) || []);

/** The commands of a script, those above and outside first. */
export function* commandsOf(script: BlockSvg): Generator<BlockSvg> {
  const waiting = [script];
  for (let block = waiting.pop(); block; block = waiting.pop()) {
    yield block;
    const next = block.getNextBlock() as BlockSvg | null;
    if (next) waiting.push(next);
    waiting.push(...mouthsOf(block));
  }
}

export function isLong(script: BlockSvg): boolean {
  let count = 0;
  for (const { unread_ } of commandsOf(script)) {
    count += unread_?.commands ?? 1;
    if (count >= LONG) return true;
  }
  return false;
}
