/*
 * Registers an add-on with a text size, bold and a shadow, which is not marked as enabled by
 * default. The size is handed to the styles as a CSS variable.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * The size stylesheet has no condition, whereas those for bold and shadow apply only while their
 * setting is true.
 */
export default {
  name: "Customizable block text style",
  description:
    "Lets you customize the style of text on blocks, including adjusting the size, using bold text, or adding a shadow.",
  tags: ["theme"],
  dynamicDisable: true,
  settings: [
    { id: "size", name: "Text size (%)", type: "integer", min: 75, max: 200, default: 100, dynamic: true },
    { id: "bold", name: "Bold text", type: "boolean", default: false, dynamic: true },
    { id: "shadow", name: "Shadow under text", type: "boolean", default: false, dynamic: true },
  ],
  userscripts: [{ url: "userscript.js" }],
  userstyles: [
    { url: "size.css" },
    { url: "bold.css", if: { settings: { bold: true } } },
    { url: "shadow.css", if: { settings: { shadow: true } } },
  ],
  customCssVariables: [{ name: "sizeSetting", value: { type: "settingValue", settingId: "size" } }],
} satisfies AddonManifest;
