/*
 * Keeps the cherry-picking mode of blockDragModes in step with the addon's state and its setting.
 * The dragging itself is left to that shared module.
 */
import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { blockDragModes } from "../../shared/block-drag-modes.ts";

function userscript({ addon: { settings, tab } }: AddonPublicAPI): Promise<void> {
  const follow = () => blockDragModes.setCherryPicking(!tab.isDisabled, settings.get("invertDrag"));
  settings.addEventListener("change", follow);
  tab.onSwitch(follow);
  // Sets the mode for the state at the start; the two listeners above see to later changes.
  follow();
  return blockDragModes.install(tab);
}

export const resources: AddonResources = { "userscript.js": userscript };
