/*
 * Declares the script and the stylesheet, with a style order of 1; the addon has no settings, so
 * it is simply on or off.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Two-column category menu",
  description:
    "Splits the block category menu into two columns and moves it to the top of the block palette, like in Zorbel 2.0.",
  tags: ["theme"],
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  styleOrder: 1,
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "style.css" }],
} satisfies AddonManifest;
