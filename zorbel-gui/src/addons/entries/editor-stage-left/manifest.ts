/*
 * Describes the add-on: a style sheet for the layout, a script for what is dropped beside the
 * palette, and a hint at the add-on that reverses the project controls.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Display stage on left side",
  description: "Moves the stage to the left side of the editor, like in Zorbel 2.0.",
  tags: ["theme"],
  noTranslations: true,
  dynamicDisable: true,
  noWindows: true,
  styleOrder: 2,
  info: [
    {
      id: "reverseOrder",
      text: 'To change the position of buttons above the stage, use the "reverse order of project controls" addon.',
    },
  ],
  userscripts: [{ url: "fix-share-the-love.js" }],
  userstyles: [{ url: "stageleft.css" }],
} satisfies AddonManifest;
