/*
 * Describes the addon and its one setting, which the userscript reads by the id invertDrag.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * Both the setting and the addon itself can change while the editor is open. The userscript
 * listens for either and sets the mode anew, so the next drag follows without a reload.
 */
export default {
  name: "Grab single block with Ctrl key",
  description:
    "Adds the ability to drag a single block out of the middle of a script (instead of the entire stack attached below it) while holding the Ctrl key.",
  tags: [],
  enabledByDefault: true,
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  info: [
    { id: "macContextDisabled", text: "On macOS, use the Cmd key instead of the Ctrl key." },
    {
      id: "flipControls",
      text: 'If "flip controls" is enabled, grabbing blocks individually will be the default behavior. Hold Ctrl to drag the entire stack.',
    },
  ],
  settings: [{ id: "invertDrag", name: "Flip controls", type: "boolean", default: false, dynamic: true }],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
