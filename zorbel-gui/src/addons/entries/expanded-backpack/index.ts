import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import style from "./backpack.css?inline";

function userscript({ addon: { settings, tab } }: AddonPublicAPI): void {
  // What stands above the backpack has another height from now on.
  const layOutAnew = () => window.dispatchEvent(new Event("resize"));
  settings.addEventListener("change", layOutAnew);
  tab.onSwitch(layOutAnew);
  layOutAnew();
}

export const resources: AddonResources = { "userscript.js": userscript, "backpack.css": style };
