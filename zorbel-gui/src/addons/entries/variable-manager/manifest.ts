/*
 * Declares an add-on for the editor alone that is on by default and brings one script and one
 * style sheet.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Variable manager",
  description: 'Adds a tab next to "sounds" in the editor for easily updating variables and lists.',
  tags: [],
  enabledByDefault: true,
  editorOnly: true,
  dynamicDisable: true,
  runsOnce: true,
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "style.css" }],
} satisfies AddonManifest;
