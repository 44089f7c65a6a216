/*
 * Plain data that describes an addon: its settings with their ranges and defaults, and the script
 * and style sheet it brings. Nothing runs here; `satisfies` checks the object against the manifest
 * type without widening it to that type.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * The ranges of minZoom (1 to 100) and maxZoom (100 to 500) meet only at 100, so no choice within
 * them puts the minimum above the maximum. The speed setting is tied to autohide being true by its
 * `if`.
 */
export default {
  name: "Customizable code area zoom",
  description:
    "Choose custom settings for the minimum, maximum, speed, and start size of the zoom of scripts in the code area, and autohide the controls.",
  tags: [],
  enabledByDefault: true,
  editorOnly: true,
  noTranslations: true,
  settings: [
    {
      id: "maxZoom",
      name: "Maximum Zoom (100-500%)",
      type: "integer",
      min: 100,
      max: 500,
      default: 500,
      dynamic: true,
    },
    { id: "minZoom", name: "Minimum Zoom (1-100%)", type: "integer", min: 1, max: 100, default: 1, dynamic: true },
    { id: "startZoom", name: "Start Zoom (50-500%)", type: "integer", min: 50, max: 500, default: 68, dynamic: true },
    { id: "zoomSpeed", name: "Zoom Speed (50-200%)", type: "integer", min: 50, max: 200, default: 100, dynamic: true },
    { id: "autohide", name: "Autohide Zoom Controls", type: "boolean", default: false },
    {
      id: "speed",
      name: "Autohide Animation Speed",
      type: "select",
      potentialValues: [
        { id: "none", name: "Instant" },
        { id: "short", name: "Quick" },
        { id: "default", name: "Default" },
        { id: "long", name: "Slow" },
      ],
      default: "default",
      dynamic: true,
      if: { settings: { autohide: true } },
    },
  ],
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "style.css" }],
} satisfies AddonManifest;
