import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { afterStep } from "../../shared/after-step.ts";
import { Glower } from "../../shared/glower.ts";

function userscript({ addon }: AddonPublicAPI): void {
  const { settings, tab } = addon;
  const { runtime } = tab.traps.vm;
  const { pauseControl } = runtime;
  const glower = new Glower(0, settings.get("highlight-color"));
  settings.addEventListener("change", () => glower.setColor(settings.get("highlight-color")));
  afterStep(addon, () => {
    // The thread that single steps go through has a mark of its own, and a compiled one does not tell where it is.
    const threads = runtime.threads.filter(
      (thread) => !thread.isCompiled && thread !== pauseControl.getRunningThread() && !thread.target.blocks.forceNoGlow,
    );
    glower.setGlowingThreads(threads);
  });
  tab.whileEnabled(() => () => glower.setGlowingThreads([]));
}

export const resources: AddonResources = { "userscript.js": userscript };
