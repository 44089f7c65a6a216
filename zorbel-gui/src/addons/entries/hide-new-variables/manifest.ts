/*
 * Declares the addon as plain data: one userscript, no settings, and no style sheet of its own.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Hide new variables",
  description: "Do not automatically show monitors for newly created variables or lists.",
  tags: [],
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
