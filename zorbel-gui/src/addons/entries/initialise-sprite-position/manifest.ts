/*
 * Declares the addon's settings as plain data; the userscript reads them by these ids.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * The limits of x and y span a stage of 480 by 360 around its middle. The script tests for
 * "custom" and "keep" by name and treats other values as random, so a new option for `duplicate`
 * needs a case there.
 */
export default {
  name: "Customizable new sprite position",
  description: "Change where newly created sprites are placed on the stage.",
  tags: [],
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  settings: [
    { id: "x", name: "X position", type: "integer", min: -240, max: 240, default: 0, dynamic: true },
    { id: "y", name: "Y position", type: "integer", min: -180, max: 180, default: 0, dynamic: true },
    {
      id: "library",
      name: "Place sprites from library at random position",
      type: "boolean",
      default: false,
      dynamic: true,
    },
    {
      id: "duplicate",
      name: "Position for duplicated sprites",
      type: "select",
      potentialValues: [
        { id: "custom", name: "Specified x/y position" },
        { id: "keep", name: "Same as original sprite" },
        { id: "randomize", name: "Random" },
      ],
      default: "randomize",
      dynamic: true,
    },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
