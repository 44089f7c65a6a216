/*
 * Plain data that declares the find bar add-on: on by default, marked for the editor only, with
 * one user script and one style sheet. `satisfies` checks its shape and keeps the literal's own
 * type.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Editor find bar",
  description:
    "Adds a find bar to find and jump to scripts, costumes and sounds next to the sounds tab. Use Ctrl+Left and Ctrl+Right in the code area to navigate to previous or next visited position after using the find bar.",
  tags: ["recommended"],
  enabledByDefault: true,
  editorOnly: true,
  dynamicDisable: true,
  runsOnce: true,
  info: [
    {
      id: "developer-tools",
      text: 'This addon was previously part of the "developer tools" addon but has moved here.',
    },
  ],
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "userstyle.css" }],
} satisfies AddonManifest;
