/*
 * Declares the script, a notice and one setting. The id "watch" is the key under which the script
 * reads that setting, so both must change together.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Cat blocks",
  description: "Gives the blocks that start a script a cat's face and ears.",
  tags: ["theme"],
  editorOnly: true,
  noTranslations: true,
  info: [
    {
      id: "watch",
      text: 'With "watch mouse cursor" on, the cats\' eyes follow the mouse. Large projects may then feel slower in the editor.',
      type: "notice",
    },
  ],
  settings: [{ id: "watch", name: "Watch mouse cursor", type: "boolean", default: false }],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
