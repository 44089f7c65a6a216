/*
 * Declares the 2D color picker with one script and one stylesheet, whose urls are the keys of its
 * `resources`.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "2D color picker",
  description:
    "Replaces saturation and brightness sliders in the costume editor with a 2D color picker. Hold Shift while dragging the cursor to change the values on a single axis.",
  tags: [],
  editorOnly: true,
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "style.css" }],
} satisfies AddonManifest;
