/*
 * Declares the addon's three switches, all dynamic, and its script. The setting ids are the keys
 * that index.ts reads and the url is the key in its resources, so a renamed one must change in
 * both places.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Data category tweaks",
  description: 'Provides tweaks for the Data ("Variables") block category.',
  tags: ["recommended"],
  editorOnly: true,
  dynamicDisable: true,
  runsOnce: true,
  settings: [
    { id: "separateListCategory", name: "Separate List Category", type: "boolean", default: true, dynamic: true },
    {
      id: "separateLocalVariables",
      name: "Separate Sprite-only Variables",
      type: "boolean",
      default: false,
      dynamic: true,
    },
    {
      id: "moveReportersDown",
      name: "Move data blocks above variables list",
      type: "boolean",
      default: false,
      dynamic: true,
    },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
