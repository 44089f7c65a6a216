/*
 * Declares the Markdown comments addon, for the editor only; without `enabledByDefault`, unlike
 * the pause button, and with a script and a style sheet to load.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Markdown comments",
  description:
    "Shows comments as formatted text, with headings, lists, tables, code, links, and bold or italic words. Press Ctrl+M to switch between edit and preview mode.",
  tags: ["editor", "comments", "markdown"],
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "userstyle.css" }],
} satisfies AddonManifest;
