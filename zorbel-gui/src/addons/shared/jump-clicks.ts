import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import type { Gesture } from "#block-kit/drag/gesture.ts";

declare module "#block-kit/drag/gesture.ts" {
  interface Gesture {
    /** Clicks on custom blocks lead to their definitions: others leave these alone. */
    readonly jumpToDef?: boolean;
  }
}

const MIDDLE = 1;

/**
 * What a middle click or Shift+click may mean: the block under the pointer and, one after the other, those around it. None
 * for other clicks, which run the script.
 */
export function* blocksToJumpFrom({ mostRecentEvent_, startBlock_ }: Gesture): Generator<BlockSvg> {
  const { button, shiftKey } = mostRecentEvent_;
  if (button !== MIDDLE && !shiftKey) return;
  for (let block = startBlock_; block; block = block.getSurroundParent() as BlockSvg | null) yield block;
}
