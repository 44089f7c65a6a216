import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { compactStyles, lowerHeader } from "./look.ts";

const BUTTONS = '[class*="sound-editor_tool-button_"], [class*="sound-editor_effect-button_"]';

function userscript({ addon: { settings, tab } }: AddonPublicAPI) {
  tab.whileEnabled(() => {
    const restoreHeader = lowerHeader();
    window.dispatchEvent(new Event("resize"));
    return () => {
      restoreHeader();
      window.dispatchEvent(new Event("resize"));
    };
  });
}

export const resources: AddonResources = { "userscript.js": userscript, ...compactStyles };
