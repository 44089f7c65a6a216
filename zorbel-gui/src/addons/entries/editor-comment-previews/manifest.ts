/*
 * Describes an editor-only addon that is on by default. Three of its settings choose what is
 * previewed, and the others choose when and how the box appears. All are dynamic, and the script
 * reads them again as they change or as the pointer moves.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * The setting ids are the keys the script asks for, and the options of `delay` are the keys of its
 * table of milliseconds. An id changed here has to change there too: an option without an entry
 * gives `setTimeout` no delay, which counts as 0.
 */
export default {
  name: "Editor comment previews",
  description:
    "Allows you to preview the contents of comments by hovering over collapsed comments and blocks. You can use this to view comments that are off-screen, identify a loop block from the bottom by its preview, fit many long comments in a small space, and more.",
  tags: [],
  enabledByDefault: true,
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  settings: [
    { id: "hover-view", name: "Hover collapsed comments to preview", type: "boolean", default: true, dynamic: true },
    {
      id: "hover-view-block",
      name: "Hover blocks to preview attached comments",
      type: "boolean",
      default: true,
      dynamic: true,
    },
    {
      id: "hover-view-procedure",
      name: "Hover custom blocks to preview definition comments",
      type: "boolean",
      default: true,
      dynamic: true,
    },
    {
      id: "delay",
      name: "Delay duration",
      type: "select",
      potentialValues: [
        { id: "none", name: "None" },
        { id: "short", name: "Short" },
        { id: "long", name: "Long" },
      ],
      default: "short",
      dynamic: true,
    },
    { id: "follow-mouse", name: "Follow mouse", type: "boolean", default: true, dynamic: true },
    { id: "reduce-transparency", name: "Reduce transparency", type: "boolean", default: false, dynamic: true },
    { id: "reduce-animation", name: "Reduce animation", type: "boolean", default: false, dynamic: true },
  ],
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "userstyle.css" }],
} satisfies AddonManifest;
