/*
 * Describes the addon, which counts as unsupported where the browser cannot write to the
 * clipboard.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * The optional chaining lets this module load where there is no navigator, or no clipboard as on
 * pages without a secure context; unsupported is then true.
 */
export default {
  name: "Bitmap images copying",
  description:
    "Allows you to copy a bitmap image from the costume editor into the system clipboard, so that you can paste it in other websites or software.",
  tags: [],
  enabledByDefault: true,
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  unsupported: !globalThis.navigator?.clipboard?.write,
  info: [
    {
      id: "norightclick",
      text: '"Right click → copy" is not supported. You must press Ctrl+C while a bitmap image is selected.',
      type: "notice",
    },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
