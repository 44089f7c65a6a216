/*
 * Declares an editor-only addon that is off unless chosen, with one setting that lifts the block
 * while the project is stopped. That setting is not marked dynamic, unlike the disabling of the
 * addon.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Non-draggable sprites in editor",
  description:
    "Removes the ability to drag sprites around on the stage in the editor, except those explicitly set as draggable. Hold Shift while dragging a sprite to move it normally.",
  tags: [],
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  settings: [
    { id: "drag_while_stopped", name: "Allow dragging while project is stopped", type: "boolean", default: false },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
