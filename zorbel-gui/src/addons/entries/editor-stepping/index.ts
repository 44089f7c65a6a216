import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { Glower } from "../../shared/glower.ts";

function userscript({ addon: { settings, tab } }: AddonPublicAPI): void {
  const { runtime } = tab.traps.vm;
  const { pauseControl } = runtime;
  const glower = new Glower(0, settings.get("highlight-color"));
  settings.addEventListener("change", () => glower.setColor(settings.get("highlight-color")));
  tab.wrap(runtime, "_step", (next) => {
    next();
    // The thread that single steps go through has a mark of its own, and a compiled one does not tell where it is.
    const threads = runtime.threads.filter(
      (thread) => !thread.isCompiled && thread !== pauseControl.getRunningThread() && !thread.target.blocks.forceNoGlow,
    );
    glower.setGlowingThreads(threads);
  });
  tab.whileEnabled(() => () => glower.setGlowingThreads([]));
}

export const resources: AddonResources = { "userscript.js": userscript };
