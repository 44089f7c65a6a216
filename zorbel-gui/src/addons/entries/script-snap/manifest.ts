/*
 * Describes an editor-only add-on whose one setting is the grid's spacing, a whole number from 1
 * up. Each preset fills just this setting. It is dynamic, and the script applies a change at once.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Snap scripts to grid",
  description: "Drag a script to automatically align its position to the code area dots.",
  tags: [],
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  settings: [{ id: "grid", name: "Grid size (px)", type: "integer", min: 1, default: 40, dynamic: true }],
  presets: [
    { id: "whole-block", name: "Whole-block", values: { grid: 48 } },
    { id: "half-block", name: "Half-block", values: { grid: 24 } },
    { id: "default", name: "Default", values: { grid: 40 } },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
