import type { AddonPublicAPI, AddonResources } from "../../api.ts";

const extensions = ["music", "pen", "text2speech", "translate"];

function userscript({ addon: { settings, tab } }: AddonPublicAPI): void {
  const { vm } = tab.traps;
  const load = () => {
    if (tab.isDisabled) return;
    for (const id of extensions) if (settings.get(id)) vm.extensionManager.loadExtensionIdSync(id);
  };
  // Those of the first project come first. Later ones have what they bring along.
  if (vm.editingTarget) load();
  else vm.runtime.once("PROJECT_LOADED", load);
}

export const resources: AddonResources = { "userscript.js": userscript };
