/*
 * Describes the addon to the rest of the editor as plain data: its texts, settings, script, style
 * sheet and CSS variables. The setting ids and values are the strings that the userscript reads:
 * it compares `toggle` with "category" and looks `speed` up in a table of slide times, so both
 * sides have to change together.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * Both hover modes run the same branch of the script and differ here only by the variables:
 * "cathover" gives `lockDisplay` flex and `placeholderDisplay` none, while "hover" gives flex and
 * block. A new value of `toggle` needs an entry in both maps. "category" takes the lock away,
 * which fits the script, as that never stays locked in this mode.
 */
export default {
  name: "Auto-hiding block palette",
  description:
    'Hides the block palette unless you\'re hovering over it. Click the lock icon to lock it in place temporarily. Or use the "category click" mode to show/hide it when you click a block category.',
  tags: ["recommended"],
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  info: [
    {
      id: "hoverExplanation",
      text: '"Palette area hover" mode only extends the viewing area. If you want to be able to drag blocks into that area without them getting trashed, use one of the other modes.',
    },
  ],
  settings: [
    {
      id: "toggle",
      name: "Toggle on...",
      type: "select",
      potentialValues: [
        { id: "hover", name: "Palette area hover" },
        { id: "cathover", name: "Category hover" },
        { id: "category", name: "Category click" },
      ],
      default: "cathover",
      dynamic: true,
    },
    {
      id: "speed",
      name: "Animation speed",
      type: "select",
      potentialValues: [
        { id: "none", name: "Instant" },
        { id: "short", name: "Quick" },
        { id: "default", name: "Default" },
        { id: "long", name: "Slow" },
      ],
      default: "default",
      dynamic: true,
    },
    { id: "lockLoad", name: "Open by default", type: "boolean", default: false },
  ],
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "style.css" }],
  customCssVariables: [
    {
      name: "lockDisplay",
      value: {
        type: "map",
        source: { type: "settingValue", settingId: "toggle" },
        options: { hover: "flex", cathover: "flex", category: "none" },
      },
    },
    {
      name: "placeholderDisplay",
      value: {
        type: "map",
        source: { type: "settingValue", settingId: "toggle" },
        options: { hover: "block", cathover: "none", category: "none" },
      },
    },
  ],
} satisfies AddonManifest;
