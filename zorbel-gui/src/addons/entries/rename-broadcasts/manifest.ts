/*
 * Describes an editor-only add-on of one script, on by default and switchable while the editor
 * runs.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Rename broadcasts",
  description: "Adds an option to rename broadcast messages in the broadcast blocks' dropdowns.",
  tags: [],
  enabledByDefault: true,
  editorOnly: true,
  dynamicDisable: true,
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
