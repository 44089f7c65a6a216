/*
 * Plain data that registers the addon: its texts, its settings, and the script and style sheet
 * that make up the popup. `satisfies` checks the object against the manifest type without widening
 * what is written here.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * The settings are whole numbers from 1 to 100. The width is a share of the window: 30 gives 384
 * pixels in a window of 1280.
 */
export default {
  name: "Insert blocks by name",
  description:
    "Middle or shift-click the code area, or press Ctrl+Space to bring up a block search window. Type block names (or parts of them) and drag them into the code area to add them to your project. The menu can be navigated with the arrow keys and Enter and supports autocompleting with Tab. To prevent the menu from closing, hold Shift while dragging blocks out of it.",
  tags: ["recommended"],
  enabledByDefault: true,
  editorOnly: true,
  info: [
    {
      id: "developer-tools",
      text: 'This addon was previously part of the "developer tools" addon but has moved here.',
    },
  ],
  settings: [
    { id: "popup_scale", name: "Popup Block Size", type: "integer", min: 1, max: 100, default: 48, dynamic: true },
    { id: "popup_width", name: "Popup Width", type: "integer", min: 1, max: 100, default: 16, dynamic: true },
    {
      id: "popup_max_height",
      name: "Popup Maximum Height",
      type: "integer",
      min: 1,
      max: 100,
      default: 40,
      dynamic: true,
    },
  ],
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "userstyle.css" }],
} satisfies AddonManifest;
