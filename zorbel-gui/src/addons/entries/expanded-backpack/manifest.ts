/*
 * Declares two settings that take effect while the editor runs, and passes `upscale` on to the
 * styles. When it is on, `imgsize` is 95% and `bgcolor` is `var(--ui-white)`; when off, they are
 * 32px and transparent.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * `satisfies` checks the object against the manifest type and still keeps its own narrower type
 * for importers.
 */
export default {
  name: "Multiple rows in backpack",
  description:
    "Arranges the contents of the editor backpack into an expandable two-way grid, similar to the costume library and increases the size of certain thumbnails.",
  tags: ["new"],
  dynamicDisable: true,
  settings: [
    { id: "rows", name: "Number of displayed rows", type: "integer", min: 1, max: 4, default: 2, dynamic: true },
    { id: "upscale", name: "Larger costume and script thumbnails", type: "boolean", default: true, dynamic: true },
  ],
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "backpack.css" }],
  customCssVariables: [
    {
      name: "imgsize",
      value: { type: "ternary", source: { type: "settingValue", settingId: "upscale" }, true: "95%", false: "32px" },
    },
    {
      name: "bgcolor",
      value: {
        type: "ternary",
        source: { type: "settingValue", settingId: "upscale" },
        true: "var(--ui-white)",
        false: "transparent",
      },
    },
  ],
} satisfies AddonManifest;
