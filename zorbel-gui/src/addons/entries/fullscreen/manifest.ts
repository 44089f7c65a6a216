/*
 * Describes the addon as data: its texts, its two settings, and which script and styles apply
 * under which setting. The urls must equal the keys of resources in index.ts, and the userscript
 * reads the settings by the ids given here, so both places change together.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * With the toolbar on "hover", for example, four styles apply: the two without a condition,
 * resizeWindow_noToolbar.css and hideToolbar.css. With "show" it is those two and
 * resizeWindow.css.
 */
export default {
  name: "Enhanced full screen",
  description:
    "Fixes some undesired effects in the project player's full screen mode, opens it in your browser's full screen mode, and hides the green flag toolbar.",
  tags: ["beta"],
  dynamicDisable: true,
  info: [
    {
      id: "hideToolbarNotice",
      text: "If you choose to never show the toolbar, remember that you can use the Esc key to exit the project player's full screen mode.",
      type: "notice",
    },
  ],
  settings: [
    {
      id: "browserFullscreen",
      name: "Open full screen project player in full screen browser mode",
      type: "boolean",
      default: true,
      dynamic: true,
    },
    {
      id: "toolbar",
      name: "Toolbar visibility",
      type: "select",
      potentialValues: [
        { id: "show", name: "Always" },
        { id: "hover", name: "When hovered" },
        { id: "hide", name: "Never" },
      ],
      default: "show",
      dynamic: true,
    },
  ],
  userscripts: [{ url: "userscript.js" }],
  userstyles: [
    { url: "hideOverflow.css" },
    { url: "removeBorder.css" },
    { url: "resizeWindow.css", if: { settings: { toolbar: "show" } } },
    { url: "resizeWindow_noToolbar.css", if: { settings: { toolbar: ["hide", "hover"] } } },
    { url: "hideToolbar.css", if: { settings: { toolbar: ["hide", "hover"] } } },
  ],
} satisfies AddonManifest;
