/*
 * Describes an editor-only add-on of one script, without settings, that can be switched off while
 * the editor runs.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Keep block comment connections straight",
  description:
    "Forces block comments to always be connected to their source block by a horizontal straight line, not at an angle.",
  tags: [],
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
