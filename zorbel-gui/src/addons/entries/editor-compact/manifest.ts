/*
 * Describes the compact look as one stylesheet that has no condition and three that depend on a
 * setting or on another addon.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * `menu-icons.css` gives way when `custom-menu-bar` is on, so that the two don't both decide about
 * icons. The id `hideLabels` is used by the script too, which names the sound icons while it is
 * true.
 */
export default {
  name: "Compact editor",
  description:
    "Decreases the size of buttons, input fields, the menu bar, and other elements in the editor, making more space for components such as the code area, the costume editor, and costume previews, as was the case in Zorbel 2.0.",
  tags: ["theme", "beta"],
  enabledByDefault: true,
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  info: [{ id: "hide-icons-update", text: 'To hide menu bar icons, use the "Customizable menu bar" addon.' }],
  settings: [
    { id: "hideLabels", name: "Hide button labels in costume and sound editor", type: "boolean", default: true },
  ],
  userscripts: [{ url: "userscript.js" }],
  userstyles: [
    { url: "userstyle.css" },
    { url: "menu-icons.css", if: { addonDisabled: "custom-menu-bar" } },
    { url: "hide-labels.css", if: { settings: { hideLabels: true } } },
    { url: "sprite-properties.css", if: { addonEnabled: ["sprite-properties"] } },
  ],
} satisfies AddonManifest;
