/*
 * Marks blocks for zebra striping while they are drawn. A wrapper around the render method asks
 * Stripes which blocks count as striped and toggles a class on their outlines, slots and fields.
 * Beside that, a custom property on the root element points to the glow filter of the current
 * workspace's renderer.
 */
import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import type { Constants } from "#block-kit/render/renderer.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { refreshAllBlocks } from "../../shared/refresh-all-blocks.ts";
import { withWorkspace } from "../../shared/with-workspace.ts";
import { Stripes } from "./stripes.ts";
import style from "./userstyle.css?inline";

const STRIPE = "za-zebra-stripe";
const GLOW = "--zebraStriping-replacementGlow";

async function userscript({ addon: { tab } }: AddonPublicAPI): Promise<void> {
  const { BlockSvg } = await tab.traps.getBlockly();
  const stripes = new Stripes<BlockSvg>();
  // The second argument of toggle sets the state outright, so painting twice changes nothing and a
  // block that is no longer striped loses the class.
  const paint = (block: BlockSvg) => {
    const isStriped = stripes.has(block);
    block.svgPath_.classList.toggle(STRIPE, isStriped);
    for (const { fieldRow, outlinePath } of block.inputList as SlottedInput[]) {
      outlinePath?.classList.toggle(STRIPE, isStriped);
      for (const field of fieldRow) field.getSvgRoot()?.classList.toggle(STRIPE, isStriped);
    }
  };
  tab.wrap(BlockSvg.prototype, "render", function (next, bubble) {
    next(bubble);
    if (this.isInFlyout || this.isInsertionMarker()) return;
    // The first block of a script is drawn whenever something in it has changed.
    const changed = this.getParent() ? [this] : stripes.forget(this);
    // A block with a parent repaints itself alone; one without drops the kept answers of its whole
    // script first, so they are worked out anew.
    for (const block of changed) if (block.initialized) paint(block);
  });
  // The same refresh serves as cleanup, so blocks are redrawn both when the add-on goes on and
  // when it goes off.
  tab.whileEnabled(() => {
    refreshAllBlocks();
    return refreshAllBlocks;
  });
  withWorkspace(tab, (workspace) => {
    const { replacementGlowFilterId } = workspace.getRenderer().getConstants() as Constants;
    document.documentElement.style.setProperty(GLOW, `url(#${replacementGlowFilterId})`);
    return () => document.documentElement.style.removeProperty(GLOW);
  });
}

type SlottedInput = BlockSvg["inputList"][number] & { outlinePath?: SVGPathElement };

export const resources: AddonResources = { "userscript.js": userscript, "userstyle.css": style };
