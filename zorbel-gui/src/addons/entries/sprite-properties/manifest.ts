/*
 * Describes the addon that hides the sprite properties panel, with settings that all take effect
 * while the editor is open. Either of the two boolean settings means a panel closed at first, so
 * hideByDefault is offered only while autoCollapse is off. The animation speed isn't read by the
 * script: customCssVariables maps the choice to a duration for the style, such as "short" to
 * 0.15s.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * With the defaults the panel starts closed, and once opened it stays so until somebody closes it.
 */
export default {
  name: "Collapsing sprite properties",
  description:
    "Hides the sprite properties panel by default, like in Zorbel 2.0. Use the info button on the currently selected sprite or double-click a sprite to show the properties panel again. To re-hide it, use the collapse button in the properties panel or double-click a sprite.",
  tags: ["recommended"],
  enabledByDefault: true,
  editorOnly: true,
  dynamicDisable: true,
  settings: [
    {
      id: "autoCollapse",
      name: "Automatically collapse when mouse leaves sprite panel",
      type: "boolean",
      default: false,
      dynamic: true,
    },
    {
      id: "hideByDefault",
      name: "Collapse panel by default",
      type: "boolean",
      default: true,
      dynamic: true,
      if: { settings: { autoCollapse: false } },
    },
    {
      id: "transitionDuration",
      name: "Animation speed",
      type: "select",
      potentialValues: [
        { id: "none", name: "Instant" },
        { id: "short", name: "Quick" },
        { id: "default", name: "Default" },
        { id: "long", name: "Slow" },
      ],
      default: "default",
      dynamic: true,
    },
  ],
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "userstyle.css" }],
  customCssVariables: [
    {
      name: "transitionDuration",
      value: {
        type: "map",
        source: { type: "settingValue", settingId: "transitionDuration" },
        options: { none: "0s", short: "0.15s", default: "0.25s", long: "0.5s" },
      },
    },
  ],
} satisfies AddonManifest;
