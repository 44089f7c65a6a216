/*
 * Describes the addon that shows the number pad to the addon system; the url of the userscript has
 * to equal its key in the resources of index.ts.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Always show number pad",
  description:
    "Show Zorbel's virtual number pad when editing number fields in blocks on all devices, instead of only touchscreen devices.",
  tags: [],
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  info: [
    {
      id: "explanation",
      text: 'A number pad will show when editing number inputs from blocks such as "move () steps".',
    },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
