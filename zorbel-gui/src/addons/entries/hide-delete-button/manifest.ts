/*
 * Ties each of the three settings to a style sheet of its own, which applies only while that
 * setting is true, so no script is needed. The settings begin as true, which hides all three kinds
 * of button at first. Each `url` must match a key of the addon's `resources`.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Hide delete button",
  description:
    "Hides delete button (trash can icon) from sprites, costumes and sounds. They can still be deleted using the right click context menu.",
  tags: [],
  enabledByDefault: true,
  dynamicDisable: true,
  info: [
    {
      id: "restoretip",
      text: "Tip: If you accidentally delete a sprite, costume, or sound, you can undo the deletion by clicking Edit in the menu bar then Restore.",
    },
  ],
  settings: [
    { id: "sprites", name: "Sprites", type: "boolean", default: true, dynamic: true },
    { id: "costumes", name: "Costumes and backdrops", type: "boolean", default: true, dynamic: true },
    { id: "sounds", name: "Sounds", type: "boolean", default: true, dynamic: true },
  ],
  userstyles: [
    { url: "sprites.css", if: { settings: { sprites: true } } },
    { url: "costumes.css", if: { settings: { costumes: true } } },
    { url: "sounds.css", if: { settings: { sounds: true } } },
  ],
} satisfies AddonManifest;
