/*
 * Describes the add-on to the add-on system: its texts and tag, that it starts enabled and can be
 * disabled while running, and which userscript it loads.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Jump to custom block definition",
  description:
    "Allows you to jump to a custom block's definition using the middle mouse button or Shift+Click on the block.",
  tags: ["recommended"],
  enabledByDefault: true,
  dynamicDisable: true,
  info: [
    {
      id: "developer-tools",
      text: 'This addon was previously part of the "developer tools" addon but has moved here.',
    },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
