/*
 * Declares the striping add-on: for the editor only, able to be switched off while it runs, with
 * two settings that apply without a reload.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * The shade reaches the style sheet as a sign, 1 or -1. The page test's figures fit 1 + sign *
 * intensity / 100: darker at 50 gives a brightness of 0.5.
 */
export default {
  name: "Alternating nested block colors",
  description:
    "Makes blocks of the same category alternate between lighter and darker shades when nested inside each other. This is also known as zebra striping.",
  tags: [],
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  settings: [
    {
      id: "shade",
      name: "Shade",
      type: "select",
      potentialValues: [
        { id: "lighter", name: "Lighter" },
        { id: "darker", name: "Darker" },
      ],
      default: "lighter",
      dynamic: true,
    },
    { id: "intensity", name: "Intensity (0-100%)", type: "integer", min: 0, max: 100, default: 20, dynamic: true },
  ],
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "userstyle.css" }],
  customCssVariables: [
    {
      name: "shadeNumber",
      value: {
        type: "map",
        source: { type: "settingValue", settingId: "shade" },
        options: { lighter: "1", darker: "-1" },
      },
    },
  ],
} satisfies AddonManifest;
