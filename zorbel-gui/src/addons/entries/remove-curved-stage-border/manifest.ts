/*
 * Describes an add-on made of a style sheet alone, on by default and switchable while running.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Remove curved stage border",
  description: "Removes the curved border around the stage, allowing you to see the corners.",
  tags: ["theme"],
  enabledByDefault: true,
  noTranslations: true,
  dynamicDisable: true,
  userstyles: [{ url: "remove-borders.css" }],
} satisfies AddonManifest;
