import { builtinAddonManifests } from "./catalogue.ts";
import { customAddonsDB } from "./custom/custom-addons-db.ts";
import type { AddonManifests } from "./manifest.ts";

/**
 * All add-ons that this page knows: the built-in ones in the order in which they start, then the custom ones. An add-on
 * that became a built-in one later on is ours from then on.
 */
export const addonManifests: AddonManifests = {
  ...builtinAddonManifests,
  ...customAddonsDB.getAllManifests(),
  ...builtinAddonManifests,
};
