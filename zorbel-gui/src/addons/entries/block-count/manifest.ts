/*
 * Describes the addon; its script and style are named as in the resources that index.ts exports.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Block count",
  description:
    'Shows the total number of blocks in a project in the editor menu bar. Previously part of "sprite and script count".',
  tags: [],
  enabledByDefault: true,
  editorOnly: true,
  dynamicDisable: true,
  runsOnce: true,
  userscripts: [{ url: "blockcount.js" }],
  userstyles: [{ url: "style.css" }],
} satisfies AddonManifest;
