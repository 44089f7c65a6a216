import type { AddonPublicAPI, AddonResources } from "../../api.ts";

/** The user can still switch it on again. */
const userscript = ({ addon: { tab } }: AddonPublicAPI): void => tab.traps.vm.setCompilerOptions({ enabled: false });

export const resources: AddonResources = { "userscript.js": userscript };
