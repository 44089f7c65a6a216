/*
 * Declares the skewing add-on, which is on from the start and can be turned off while the editor
 * runs: its script takes its drag hook out again then.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Skewing in costume editor",
  description:
    "Hold Ctrl while scaling an object on its sides to skew it. Hold Alt while skewing an object to skew it from its center.",
  tags: [],
  enabledByDefault: true,
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  info: [
    {
      id: "useCmdOnMac",
      text: "On macOS, use the Command key instead of the Control key and the Option key instead of the Alt key.",
    },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
