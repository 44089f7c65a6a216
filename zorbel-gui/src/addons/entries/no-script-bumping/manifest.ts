/*
 * Declares an editor-only add-on that is off until the user enables it and can be disabled while
 * running.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Do not automatically space overlapping scripts",
  description: "Allows scripts to be moved and modified without causing overlapping scripts to move around.",
  tags: [],
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
