/*
 * Describes an addon that consists of a style sheet alone, without a userscript.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Block palette category icons",
  description: "Adds icons inside the colored circles that identify block categories.",
  tags: ["theme"],
  editorOnly: true,
  dynamicDisable: true,
  userstyles: [{ url: "userstyle.css" }],
} satisfies AddonManifest;
