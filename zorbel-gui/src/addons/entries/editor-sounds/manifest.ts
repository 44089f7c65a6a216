/*
 * Describes the add-on, which belongs to the editor only and can be disabled while it runs.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Editor sound effects",
  description: "Plays sound effects when you connect or delete blocks.",
  tags: [],
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
