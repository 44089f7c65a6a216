/*
 * Declares the addon as plain data: on by default, without settings, with one script and one style
 * sheet.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Hide stage and sprite pane",
  description:
    'Adds a button next to the "small stage" and "large stage" buttons that hides the stage and the sprite pane, making the code area much larger.',
  tags: [],
  enabledByDefault: true,
  editorOnly: true,
  dynamicDisable: true,
  noWindows: true,
  styleOrder: 4,
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "style.css" }],
} satisfies AddonManifest;
