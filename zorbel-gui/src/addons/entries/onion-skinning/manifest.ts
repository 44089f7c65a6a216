/*
 * Declares the onion skinning addon and the values its controls start with. The userscript reads
 * each setting by its id when it runs and copies it, so what is changed by the zoom buttons does
 * not come back here.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * The ids of the select values are compared in the code, such as "front" in arrange() and "tint"
 * in tintOf(), and also name the labels of the controls. Renaming one means changing it there too.
 */
export default {
  name: "Onion skinning",
  description:
    "Shows transparent overlays of previous or next costumes when editing a costume. Controlled by buttons under the costume editor by the zoom buttons.",
  tags: ["recommended"],
  enabledByDefault: true,
  editorOnly: true,
  dynamicDisable: true,
  settings: [
    { id: "default", name: "Enable by default", type: "boolean", default: false },
    { id: "previous", name: "Default previous costumes", type: "integer", min: 0, max: 100, default: 1 },
    { id: "next", name: "Default next costumes", type: "integer", min: 0, max: 100, default: 0 },
    { id: "opacity", name: "Opacity (%)", type: "integer", min: 0, max: 100, default: 25 },
    { id: "opacityStep", name: "Opacity Step (%)", type: "integer", min: 0, max: 100, default: 10 },
    {
      id: "layering",
      name: "Default layering",
      type: "select",
      potentialValues: [
        { id: "front", name: "Front" },
        { id: "behind", name: "Behind" },
      ],
      default: "front",
    },
    {
      id: "mode",
      name: "Default mode",
      type: "select",
      potentialValues: [
        { id: "merge", name: "Merge images" },
        { id: "tint", name: "Color tint" },
      ],
      default: "merge",
    },
    { id: "beforeTint", name: "Previous costume tint", type: "color", default: "#FF0000" },
    { id: "afterTint", name: "Next costume tint", type: "color", default: "#0000FF" },
  ],
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "style.css" }],
} satisfies AddonManifest;
