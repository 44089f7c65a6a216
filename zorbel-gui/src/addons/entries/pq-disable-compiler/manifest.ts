/*
 * Describes an editor-only add-on of one script, which sets the compiler option once;
 * dynamicDisable is not set here either.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Disable compiler in editor",
  description:
    'Turns off the compiler by default in the script editor. It can still be manually enabled through the "Advanced" menu bar button.',
  tags: ["danger"],
  editorOnly: true,
  noTranslations: true,
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
