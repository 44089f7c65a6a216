import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import style from "./remove-backpack.css?inline";

/** The code area takes the backpack's place, and gives it back. */
function userscript({ addon: { tab } }: AddonPublicAPI): void {
  const measure = () => window.dispatchEvent(new Event("resize"));
  tab.onSwitch(measure);
  measure();
}

export const resources: AddonResources = { "remove-backpack.js": userscript, "remove-backpack.css": style };
