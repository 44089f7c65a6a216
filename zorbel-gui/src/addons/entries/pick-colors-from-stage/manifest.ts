/*
 * Declares the stage colour picking addon, for the editor only; it can be switched on and off
 * while the editor is open.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Pick colors on stage with eyedropper",
  description: "Allows the eyedropper in the costume editor to also pick colors from the stage.",
  tags: [],
  enabledByDefault: true,
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "style.css" }],
} satisfies AddonManifest;
