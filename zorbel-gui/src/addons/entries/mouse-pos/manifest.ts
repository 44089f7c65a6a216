/*
 * Declares an editor-only add-on that is on by default, naming the script and style sheet that
 * index.ts exports.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Mouse position display",
  description: "Displays your mouse x/y position above the stage in the editor.",
  tags: ["recommended"],
  enabledByDefault: true,
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "style.css" }],
} satisfies AddonManifest;
