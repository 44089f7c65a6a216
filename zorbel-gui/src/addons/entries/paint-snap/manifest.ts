/*
 * Declares the snapping add-on with its settings, its script and its style.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * The ids of the settings from `pageCenter` to `boxEdgeMids` are the names listed in options.ts,
 * which reads each setting by its name, so both places have to change together. Only the guide
 * color is marked as dynamic, and it is the one that the script listens for. The threshold may go
 * up to 100 here, while the panel ends at 50.
 */
export default {
  name: "Costume editor snapping",
  description: "Snap objects in the costume editor to bounding boxes and vector nodes.",
  tags: [],
  dynamicDisable: true,
  settings: [
    { id: "enable-default", name: "Enable by default", type: "boolean", default: true },
    {
      id: "guide-color",
      name: "Snapping guide color",
      type: "color",
      default: "#ff0000",
      dynamic: true,
      allowTransparency: true,
    },
    { id: "pageCenter", name: "Snap to page center", type: "boolean", default: true },
    { id: "pageAxes", name: "Snap to page x and y axes", type: "boolean", default: true },
    { id: "pageEdges", name: "Snap to page edges", type: "boolean", default: true },
    { id: "pageCorners", name: "Snap to page corners", type: "boolean", default: false },
    { id: "objectEdges", name: "Snap to object edges", type: "boolean", default: true },
    { id: "objectCenters", name: "Snap to object centers", type: "boolean", default: true },
    { id: "objectMidlines", name: "Snap to object midlines", type: "boolean", default: true },
    { id: "objectCorners", name: "Snap to object corners", type: "boolean", default: false },
    { id: "boxCenter", name: "Snap from selection box center", type: "boolean", default: true },
    { id: "boxCorners", name: "Snap from selection box corners", type: "boolean", default: false },
    { id: "boxEdgeMids", name: "Snap from selection box edge midpoints", type: "boolean", default: false },
    { id: "threshold", name: "Snapping distance", type: "positive_integer", min: 4, max: 100, default: 10 },
  ],
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "userstyle.css" }],
} satisfies AddonManifest;
