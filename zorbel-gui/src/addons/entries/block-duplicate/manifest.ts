/*
 * Describes the addon. Taking a single block with Ctrl and Alt does not need block-cherry-picking:
 * the page test does it with this addon alone.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Duplicate script with Alt key",
  description:
    "Quickly duplicate a script by dragging it while holding the Alt key. Hold Ctrl as well to only duplicate a single block instead of the entire stack attached below it.",
  tags: [],
  enabledByDefault: true,
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  info: [
    {
      id: "mac",
      text: "On macOS, use the Option key instead of the Alt key and Command key instead of the Control key.",
    },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
