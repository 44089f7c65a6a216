/*
 * Describes an add-on made of a style sheet alone, which can be switched while running.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Remove feedback button",
  description: "Removes the feedback button from the menu bar.",
  tags: ["danger"],
  noTranslations: true,
  dynamicDisable: true,
  userstyles: [{ url: "remove-feedback.css" }],
} satisfies AddonManifest;
