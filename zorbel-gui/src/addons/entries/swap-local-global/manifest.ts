/*
 * Describes the addon for switching the scope of variables: on by default, for the editor only,
 * without settings of its own, and made up of one script and one style.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: 'Switch variables between "For all sprites" and "For this sprite only"',
  description:
    'Adds more options when renaming an existing variable or list: allows changing between "For all sprites" and "For this sprite only" and whether variables are stored in the cloud. Also adds a new option when right clicking a variable/list to quickly change its scope.',
  tags: [],
  enabledByDefault: true,
  editorOnly: true,
  dynamicDisable: true,
  runsOnce: true,
  menuOrder: 4,
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "style.css" }],
} satisfies AddonManifest;
