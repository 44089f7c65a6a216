/*
 * Describes an editor-only add-on of one script, with a tip on undoing a deletion. It does not set
 * noTranslations, and its script fetches the question by key.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Sprite deletion confirmation",
  description: "Asks if you're sure when deleting a sprite inside a project.",
  tags: ["recommended"],
  editorOnly: true,
  dynamicDisable: true,
  info: [
    {
      id: "restoretip",
      text: "Tip: If you accidentally delete a sprite, costume, or sound, you can undo the deletion by clicking Edit in the menu bar then Restore.",
    },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
