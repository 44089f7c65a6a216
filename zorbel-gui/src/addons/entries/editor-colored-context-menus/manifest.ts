/*
 * Declares an editor-only addon made of one script and one stylesheet, which has no settings of
 * its own.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Colored context menus",
  description: "Makes block right click context menus colorful.",
  tags: ["theme"],
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "userscript.css" }],
} satisfies AddonManifest;
