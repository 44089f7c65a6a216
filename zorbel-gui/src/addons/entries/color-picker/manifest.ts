/*
 * Declares one script and one stylesheet for an addon that is on unless the user disables it.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Hex color picker",
  description: "Adds hex code inputs to color pickers.",
  tags: ["recommended"],
  enabledByDefault: true,
  editorOnly: true,
  dynamicDisable: true,
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "style.css" }],
} satisfies AddonManifest;
