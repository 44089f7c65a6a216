import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Block dropdown search",
  description: "Allows you to search the options in block dropdowns.",
  tags: ["recommended"],
  // Its search field would bring up the keyboard of a touch screen each time.
  enabledByDefault: !("ontouchstart" in globalThis),
  editorOnly: true,
  dynamicDisable: true,
  runsOnce: true,
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "userscript.css" }],
} satisfies AddonManifest;
