/*
 * Describes an editor-only add-on of a script and a style sheet, on by default. Its one setting is
 * dynamic: the script reads it when a part is added, so a change counts from the next part on.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Rearrangeable custom block inputs",
  description: 'Allows rearranging custom block parameters on the "Make a block" screen.',
  tags: ["recommended"],
  enabledByDefault: true,
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  settings: [
    {
      id: "InsertInputsAfter",
      name: "Insert new inputs after selected input",
      type: "boolean",
      default: false,
      dynamic: true,
    },
  ],
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "arrows.css" }],
} satisfies AddonManifest;
