/*
 * Plain data that declares the folders add-on, on by default and marked for the editor only. The
 * two urls are also the keys of the `resources` that index.ts exports, so renaming one means
 * changing both places. The tests rely on some labels, but none of them stand here.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Sprite folders",
  description:
    'Adds folders to the sprite pane, as well as costume and sound lists. To create a folder, right click any sprite and click "create folder". Click a folder to open or close it. Right click a sprite to see what folders you can move it to, or alternatively drag and drop it into an open folder. This feature works by adding "[folderName]//" at the beginning of the names for your sprites.',
  tags: ["recommended"],
  enabledByDefault: true,
  editorOnly: true,
  runsOnce: true,
  info: [
    {
      id: "notice-folders-are-public",
      text: "Users with this feature enabled will be able to see the folders in your project. Anyone else will see sprite lists normally (no folders).",
      type: "notice",
    },
  ],
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "style.css" }],
} satisfies AddonManifest;
