/*
 * Declares an addon that is on by default and not limited to the editor. Its one setting, for HD
 * uploads, is off by default and tied to the addon "better-img-uploads" being enabled.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "File drag and drop",
  description:
    'Lets you drag images and sounds from your file manager into the sprite pane or costume/sound list. You can also drag text files into lists or "ask and wait" question inputs.',
  tags: ["recommended"],
  enabledByDefault: true,
  noTranslations: true,
  dynamicDisable: true,
  settings: [
    {
      id: "use-hd-upload",
      name: "Use HD uploads",
      type: "boolean",
      default: false,
      dynamic: true,
      if: { addonEnabled: "better-img-uploads" },
    },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
