/*
 * Describes the addon and its one setting, whose value the userscript hands to hdFiles as the
 * fitting.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * The ids of the sizes have to match the Fitting type in hd-image.ts: fittedSize compares with
 * "fill" and "full" and treats anything else as "fit", so nothing complains at run time about a
 * renamed one. "fill" keeps the proportions and lets the longer side reach past the stage.
 */
export default {
  name: "HD image uploads",
  description:
    'Adds a new button above the "upload costume" button that automatically converts uploaded bitmap images into SVG (vector) images to avoid losing quality.',
  tags: ["beta"],
  enabledByDefault: true,
  editorOnly: true,
  dynamicDisable: true,
  info: [
    {
      id: "notSuitableEdit",
      text: "Avoid using the HD upload button if you plan to edit the image after uploading.",
      type: "notice",
    },
  ],
  settings: [
    {
      id: "fitting",
      name: "Image sizing",
      type: "select",
      potentialValues: [
        { id: "full", name: "Original size" },
        { id: "fill", name: "Stretch to fill canvas" },
        { id: "fit", name: "Shrink to fit canvas" },
      ],
      default: "fit",
      dynamic: true,
    },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
