/*
 * Declares the slider's settings, script and styles; `hover.css` is wanted only while `always` is
 * off, and `defVol` is in percent, which the script divides by 100.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Project volume slider",
  description: "Adds a volume slider next to the green flag controls.",
  tags: ["recommended"],
  noTranslations: true,
  dynamicDisable: true,
  settings: [
    { id: "defVol", name: "Default volume", type: "integer", min: 0, max: 100, default: 100 },
    { id: "always", name: "Always show slider", type: "boolean", default: false },
  ],
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "userstyle.css" }, { url: "hover.css", if: { settings: { always: false } } }],
} satisfies AddonManifest;
