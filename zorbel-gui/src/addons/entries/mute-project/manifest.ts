/*
 * Declares an add-on that is on by default and not confined to the editor, with a hint about the
 * Cmd key.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Muted project player mode",
  description: "Ctrl+Click the green flag to mute/unmute the project.",
  tags: ["recommended"],
  enabledByDefault: true,
  noTranslations: true,
  dynamicDisable: true,
  info: [{ id: "macOS", text: "On macOS, use the Cmd key instead of the Ctrl key." }],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
