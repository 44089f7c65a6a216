import type * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { readAll, topsOf } from "../blocks/unread.ts";
import { kit } from "../kit.ts";

/** In client coordinates. */
export interface ClientBox {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

const meet = (one: ClientBox, other: ClientBox): boolean =>
  one.left <= other.right && other.left <= one.right && one.top <= other.bottom && other.top <= one.bottom;

/** The blocks in view whose faces meet a box. Shadows belong to the blocks around them. */
export function blocksWithin(this: Blockly.WorkspaceSvg, box: ClientBox): BlockSvg[] {
  // The notch of a block reaches into the one below.
  const notch = kit.BlockSvg.NOTCH_HEIGHT * this.scale;
  const isMet = (block: BlockSvg): boolean => {
    // What is not in the page has none.
    if (block.isShadow() || block.isInsertionMarker() || !block.svgPath_.getClientRects().length) return false;
    const { bottom, left, right, top } = block.svgPath_.getBoundingClientRect();
    return meet({ left, top, right, bottom: block.nextConnection ? bottom - notch : bottom }, box);
  };
  return topsOf(this)
    .filter((script) => meet(script.getSvgRoot().getBoundingClientRect(), box))
    .flatMap((script) => {
      readAll(this, script);
      return (script.getDescendants(true) as BlockSvg[]).filter(isMet);
    });
}
