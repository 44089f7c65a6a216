/*
 * Describes the recorder addon, and marks it as unsupported where the browser has no
 * MediaRecorder, which the userscript uses without asking.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Project video recorder",
  description: 'Adds a "start recording" button to the editor menu bar that allows you to record the project\'s stage.',
  tags: ["recommended"],
  unsupported: !globalThis.MediaRecorder,
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "style.css" }],
} satisfies AddonManifest;
