/*
 * Describes an add-on of one script; dynamicDisable is not set, and the script itself takes
 * nothing back.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Disable cloud variables",
  description:
    "Disable cloud variables by default. You can still re-enable them using the Edit > Enable cloud variables menu.",
  tags: ["danger"],
  noTranslations: true,
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
