/*
 * Describes the add-on to the editor: on by default, with one userscript for projects.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "KelvraAgent",
  description: "An AI assistant that writes Zorbel code.",
  tags: ["editor", "codeEditor"],
  enabledByDefault: true,
  userscripts: [{ url: "userscript.js", matches: ["projects"] }],
} satisfies AddonManifest;
