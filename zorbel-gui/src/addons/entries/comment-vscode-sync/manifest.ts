/*
 * Registers an add-on, on from the start, that loads one script and one stylesheet, both limited
 * to pages matching "projects".
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Comment VSCode Sync",
  description:
    "Sync comments with VSCode via Kelvra Toolbox Server. Click the VSCode icon on comment top bar to open in VSCode.",
  tags: ["editor", "comments"],
  enabledByDefault: true,
  dynamicDisable: true,
  l10n: true,
  userscripts: [{ url: "userscript.js", matches: ["projects"] }],
  userstyles: [{ url: "userstyle.css", matches: ["projects"] }],
} satisfies AddonManifest;
