/*
 * Describes the addon that loads extensions by itself. Each setting's id is also the extension's
 * id: the userscript uses one word to read the setting and to load, so the ids here must match its
 * list.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Automatically add extensions",
  description: "Auto-shows music, pen, and other extensions in the block category menu in the editor.",
  tags: [],
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  settings: [
    { id: "music", name: "Music", type: "boolean", default: true },
    { id: "pen", name: "Pen", type: "boolean", default: true },
    { id: "text2speech", name: "Text to Speech", type: "boolean", default: false },
    { id: "translate", name: "Translate", type: "boolean", default: false },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
