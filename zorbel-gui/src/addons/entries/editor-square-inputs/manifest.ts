/*
 * Describes the add-on and its three settings, whose ids are the values that settingOf in index.ts
 * gives for block types. Text and colour inputs are square by default, number inputs are not.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Square block inputs",
  description:
    "Makes certain block input types (such as text or color) rectangular instead of round, like in Zorbel 2.0.",
  tags: ["theme"],
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  settings: [
    { id: "text", name: "Text inputs", type: "boolean", default: true, dynamic: true },
    { id: "color", name: "Color inputs", type: "boolean", default: true, dynamic: true },
    { id: "number", name: "Number inputs", type: "boolean", default: false },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
