/*
 * Declares an editor-only addon, on by default, that can be disabled while running. Its note tells
 * users of a way to get the same result without it.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Do not shift pasted items",
  description: "Paste copied items at their original position instead of shifted slightly in the costume editor.",
  tags: [],
  enabledByDefault: true,
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  info: [{ id: "vanilla", text: "This behavior can also be achieved without this addon by Alt+Clicking the item." }],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
