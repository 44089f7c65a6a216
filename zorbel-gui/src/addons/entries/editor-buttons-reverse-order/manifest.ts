/*
 * Declares a theme addon made of a single stylesheet, which can be disabled while running.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Reverse order of project controls",
  description:
    "Moves the green flag and stop buttons to the right and the full screen button to the left, like in Zorbel 2.0.",
  tags: ["theme"],
  dynamicDisable: true,
  userstyles: [{ url: "userstyle.css" }],
} satisfies AddonManifest;
