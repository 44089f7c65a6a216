import { menuHooks } from "../../../lib/editor-hooks/menus.ts";
import type { AddonPublicAPI, AddonResources } from "../../api.ts";

function userscript({ addon: { settings, tab } }: AddonPublicAPI) {
  const { addMenuMain } = menuHooks;
  // The settings have the names of the menus, and their values are the entries.
  tab.whileEnabled(() => addMenuMain.add("paint-by-default", (_entry, { kind }) => settings.get(kind)));
  settings.addEventListener("change", () => addMenuMain.changed());
}

export const resources: AddonResources = { "userscript.js": userscript };
