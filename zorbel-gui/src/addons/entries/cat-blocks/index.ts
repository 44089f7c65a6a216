/*
 * Switches the cat look on by setting a flag on the prototype that block objects share, then
 * redraws the blocks.
 */
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { refreshAllBlocks } from "../../shared/refresh-all-blocks.ts";
import { followPointer } from "./follow-pointer.ts";

async function userscript({ addon: { settings, tab } }: AddonPublicAPI): Promise<void> {
  const { BlockSvg } = await tab.traps.getBlockly();
  tab.whileEnabled((signal) => {
    BlockSvg.prototype.CAT_BLOCKS = true;
    void refreshAllBlocks();
    if (settings.get("watch")) followPointer(signal);
    return () => {
      // Deleting the flag leaves nothing behind on the prototype; the redraw has to come after it.
      Reflect.deleteProperty(BlockSvg.prototype, "CAT_BLOCKS");
      void refreshAllBlocks();
    };
  });
}

export const resources: AddonResources = { "userscript.js": userscript };
