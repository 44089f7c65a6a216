/*
 * Declares the developer tools to the addon system; index.ts asks for both settings by these ids
 * and exports its script under the url listed here, so such names must change in both places.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Developer tools",
  description: "Adds new menu options to the editor: copy/paste blocks, better clean up, and more!",
  tags: ["recommended"],
  enabledByDefault: true,
  editorOnly: true,
  menuOrder: 1,
  settings: [
    { id: "enableCleanUpPlus", name: 'Enhance "Clean up Blocks"', type: "boolean", default: true, dynamic: true },
    {
      id: "enablePasteBlocksAtMouse",
      name: "Paste blocks at mouse cursor",
      type: "boolean",
      default: true,
      dynamic: true,
    },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
