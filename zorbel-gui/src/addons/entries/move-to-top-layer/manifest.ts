/*
 * Declares an editor-only add-on that has to be turned on by the user and can be disabled while
 * running.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Move sprite to front layer",
  description: "Shift+Click a sprite within the sprite pane to move it to the front (top layer) of the stage.",
  tags: [],
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
