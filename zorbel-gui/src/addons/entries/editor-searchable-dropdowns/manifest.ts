import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Block dropdown search",
  description: "Allows you to search the options in block dropdowns.",
  tags: ["recommended"],
  enabledByDefault: true,
  editorOnly: true,
  dynamicDisable: true,
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "userscript.css" }],
} satisfies AddonManifest;
