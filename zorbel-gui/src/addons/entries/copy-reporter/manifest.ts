/*
 * Registers an editor-only add-on, on from the start, whose script and stylesheet are both listed
 * without conditions.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Copy reporter values",
  description:
    "Adds the option to copy values displayed by variable monitors (from the right click context menu) and block reporter balloons.",
  tags: [],
  enabledByDefault: true,
  editorOnly: true,
  dynamicDisable: true,
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "style.css" }],
} satisfies AddonManifest;
