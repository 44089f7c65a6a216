/*
 * Switches the duplicate mode of blockDragModes on for as long as the addon is enabled. The shared
 * module does the dragging, for block-cherry-picking too.
 */
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { blockDragModes } from "../../shared/block-drag-modes.ts";

function userscript({ addon: { tab } }: AddonPublicAPI): Promise<void> {
  tab.whileEnabled(() => {
    blockDragModes.setDuplicate(true);
    // Without this the mode would outlast the addon, and Alt would go on making copies.
    return () => blockDragModes.setDuplicate(false);
  });
  return blockDragModes.install(tab);
}

export const resources: AddonResources = { "userscript.js": userscript };
