/*
 * Declares an editor-only add-on that is on by default and can be switched off while running, with
 * a note for users who knew the feature from another add-on.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Move costume to top or bottom",
  description:
    "Adds options to the right click context menu for costumes and sounds to move them to the top or the bottom of the list.",
  tags: [],
  enabledByDefault: true,
  editorOnly: true,
  dynamicDisable: true,
  info: [
    {
      id: "developer-tools",
      text: 'This addon was previously part of the "developer tools" addon but has moved here.',
    },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
