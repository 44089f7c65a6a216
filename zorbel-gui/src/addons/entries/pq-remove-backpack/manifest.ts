/*
 * Pairs a style sheet with a script that announces a resize when the add-on is switched, which
 * dynamicDisable permits.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Hide backpack",
  description: "Removes the backpack feature from the editor.",
  tags: ["danger"],
  noTranslations: true,
  dynamicDisable: true,
  userscripts: [{ url: "remove-backpack.js" }],
  userstyles: [{ url: "remove-backpack.css" }],
} satisfies AddonManifest;
