/*
 * Brings a sprite to the front when its tile is clicked with Shift. One listener on the body
 * serves all tiles, finds the sprite by the tile's id, and goes away with the signal when the
 * add-on is disabled.
 */
import { assetHooks } from "../../../lib/editor-hooks/assets.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";

function userscript({ addon: { tab } }: AddonPublicAPI) {
  const { vm } = tab.traps;
  const handleClick = ({ shiftKey, target }: MouseEvent) => {
    if (!shiftKey || !(target instanceof Element)) return;
    const tile = target.closest('[class*="sprite-selector_sprite-wrapper"]') && assetHooks.tileInfo(target);
    const sprite = tile && vm.runtime.getTargetById(String(tile.id));
    if (!sprite) return;
    sprite.goToFront();
    vm.emitTargetsUpdate();
  };
  tab.whileEnabled((signal) => document.body.addEventListener("click", handleClick, { signal }));
}

export const resources: AddonResources = { "userscript.js": userscript };
