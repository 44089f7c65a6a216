/*
 * Hooks into the deletion of sprites while the add-on is on, and lets it go on only if the user
 * confirms.
 */
import { assetHooks } from "../../../lib/editor-hooks/assets.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";

function userscript({ addon: { tab }, msg }: AddonPublicAPI) {
  tab.whileEnabled(() =>
    assetHooks.deleteSprite.add("remove-sprite-confirm", (_deletion, next) => {
      if (confirm(msg("confirm"))) next();
    }),
  );
}

export const resources: AddonResources = { "userscript.js": userscript };
