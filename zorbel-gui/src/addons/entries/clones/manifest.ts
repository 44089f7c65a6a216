/*
 * Declares the script, the stylesheet and two settings marked dynamic; the script redraws on their
 * change event, and reads them by the ids given here.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Clone counter",
  description: "Adds a counter above the stage in the editor which shows the total amount of clones.",
  tags: ["recommended"],
  editorOnly: true,
  dynamicDisable: true,
  settings: [
    { id: "projectpage", name: "Show on project page", type: "boolean", default: false, dynamic: true },
    { id: "showicononly", name: "Show icon only", type: "boolean", default: false, dynamic: true },
  ],
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "style.css" }],
} satisfies AddonManifest;
