/*
 * Declares the image export as an add-on of the editor that is on from the start.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Save blocks as image",
  description: "Right click the code area to export blocks as SVG/PNG images.",
  tags: [],
  enabledByDefault: true,
  editorOnly: true,
  dynamicDisable: true,
  runsOnce: true,
  menuOrder: 3,
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
