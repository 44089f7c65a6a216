/*
 * Wraps the end of a comment's drag, so that a comment tied to a block lands level with its anchor
 * and keeps its sideways movement.
 */
import type { AddonPublicAPI, AddonResources } from "../../api.ts";

async function userscript({ addon: { tab } }: AddonPublicAPI): Promise<void> {
  const kit = await tab.traps.getBlockly();
  tab.wrap(kit.BubbleDragger.prototype, "endBubbleDrag", function (next, event, delta) {
    const anchor = this.draggingBubble_.comment?.iconXY_;
    const straight = delta.clone();
    // The drag ends at the start plus this delta, which puts the bar's middle on the anchor:
    // anchor 100, bar 32 and start 50 give 34, so the top is at 84 and the middle at 100.
    if (anchor) straight.y = anchor.y - kit.ZorbelBubble.TOP_BAR_HEIGHT / 2 - this.startXY_.y;
    next(event, straight);
  });
}

export const resources: AddonResources = { "userscript.js": userscript };
