/*
 * Gives the code area its click and delete sounds while the add-on is enabled. The init_ wrapper
 * sets hasSounds on a workspace with a toolbox before next sets it up, and whileEnabled loads the
 * sounds into one that already exists and later deletes them.
 */
import type { AddonPublicAPI, AddonResources } from "../../api.ts";

async function userscript({ addon: { tab } }: AddonPublicAPI): Promise<void> {
  const kit = await tab.traps.getBlockly();
  // The code area is made anew with each theme and language.
  tab.wrap(kit, "init_", (next, workspace) => {
    if (workspace.getToolbox()) workspace.options.hasSounds = true;
    next(workspace);
  });
  tab.whileEnabled(() => {
    const workspace = kit.getCodeWorkspace();
    if (workspace) kit.inject.loadSounds_(workspace, workspace.options.pathToMedia);
    return () => {
      const sounds = kit.getCodeWorkspace()?.getAudioManager().SOUNDS_ ?? {};
      for (const name of ["click", "delete"]) Reflect.deleteProperty(sounds, name);
    };
  });
}

export const resources: AddonResources = { "userscript.js": userscript };
