/*
 * Describes an editor-only add-on of a script and a style sheet, without settings, that can be
 * switched while running.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Search box in sprite pane",
  description: "Adds a search box to the sprite pane to search for sprites by name.",
  tags: [],
  editorOnly: true,
  dynamicDisable: true,
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "search-bar.css" }],
} satisfies AddonManifest;
