/*
 * Holds the paint editor's paste offset at its cleared state while the addon is on. Each copy or
 * increment is answered with a clear, and turning the addon off puts back one step.
 */
import type { AddonPublicAPI, AddonResources } from "../../api.ts";

function userscript({ addon: { tab } }: AddonPublicAPI): void {
  const { redux } = tab;
  const clear = () => redux.dispatch({ type: "zorbel-paint/clipboard/CLEAR_PASTE_OFFSET" });
  tab.whileEnabled(() => {
    clear();
    const stop = redux.on(["zorbel-paint/clipboard/SET", "zorbel-paint/clipboard/INCREMENT_PASTE_OFFSET"], clear);
    // The listener has to go first, or it would clear the increment dispatched below at once.
    return () => {
      stop();
      // As after a fresh copy.
      clear();
      redux.dispatch({ type: "zorbel-paint/clipboard/INCREMENT_PASTE_OFFSET" });
    };
  });
}

export const resources: AddonResources = { "userscript.js": userscript };
