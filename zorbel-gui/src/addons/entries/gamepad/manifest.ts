/*
 * Describes the addon to its loader; the switch and the one setting both work without a reload,
 * and each `url` names a key in `resources`.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Gamepad support",
  description: "Interact with projects using a USB or Bluetooth controller/gamepad.",
  tags: [],
  dynamicDisable: true,
  settings: [
    {
      id: "hide",
      name: "Hide settings button when no controllers detected",
      type: "boolean",
      default: false,
      dynamic: true,
    },
  ],
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "style.css" }, { url: "gamepadlib.css" }],
} satisfies AddonManifest;
