/*
 * Describes an addon that consists of a style and three percentages, without a script. They count
 * transparency and not opacity: the default of 25 for orphaned and dragged blocks leaves them at
 * an opacity of 0.75, while 0 keeps the other blocks opaque.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Block transparency",
  description:
    "Adjust the transparency for blocks in the editor, with separate options for orphaned blocks (those without a hat block at the top) and blocks that are being dragged.",
  tags: [],
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  settings: [
    { id: "block", name: "Block transparency (%)", type: "integer", min: 0, max: 100, default: 0, dynamic: true },
    { id: "orphan", name: "Orphaned transparency (%)", type: "integer", min: 0, max: 100, default: 25, dynamic: true },
    { id: "dragged", name: "Dragged transparency (%)", type: "integer", min: 0, max: 100, default: 25, dynamic: true },
  ],
  userstyles: [{ url: "userstyle.css" }],
} satisfies AddonManifest;
