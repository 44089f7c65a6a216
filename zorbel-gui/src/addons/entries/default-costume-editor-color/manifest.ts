/*
 * Declares an editor-only addon with one userscript and four settings: a fill colour, an outline
 * colour, an outline size from 0 to 100 and a switch that keeps the previous colour between tools.
 * All four settings are marked dynamic, as is disabling the addon.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Customizable default costume editor colors",
  description: "Changes the default colors and outline size used by the costume editor.",
  tags: [],
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  settings: [
    { id: "fill", name: "Default fill color", type: "color", default: "#9966FF", dynamic: true },
    { id: "stroke", name: "Default outline color", type: "color", default: "#000000", dynamic: true },
    { id: "strokeSize", name: "Default outline size", type: "integer", min: 0, max: 100, default: 4, dynamic: true },
    {
      id: "persistence",
      name: "Use previous color instead of resetting after switching tools",
      type: "boolean",
      default: true,
      dynamic: true,
    },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
