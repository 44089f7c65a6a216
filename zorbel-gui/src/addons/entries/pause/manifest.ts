/*
 * Declares the pause addon, which can be switched off while it runs; the two `url` values are keys
 * of `resources` in index.ts.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Pause button",
  description: "Adds a button to pause the project next to the green flag.",
  tags: ["recommended"],
  enabledByDefault: true,
  dynamicDisable: true,
  info: [{ id: "keybind", text: "The project can also be paused with Alt+X (Option+X on macOS)." }],
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "style.css" }],
} satisfies AddonManifest;
