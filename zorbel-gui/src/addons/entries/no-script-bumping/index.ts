/*
 * Replaces `bumpNeighbours_` of all blocks with a function that does nothing and never calls the
 * wrapped one.
 */
import type { AddonPublicAPI, AddonResources } from "../../api.ts";

async function userscript({ addon: { tab } }: AddonPublicAPI): Promise<void> {
  const { BlockSvg } = await tab.traps.getBlockly();
  tab.wrap(BlockSvg.prototype, "bumpNeighbours_", () => {});
}

export const resources: AddonResources = { "userscript.js": userscript };
