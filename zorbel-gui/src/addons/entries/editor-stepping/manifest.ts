/*
 * Describes the add-on, which marks only threads that are not compiled, and its one setting, a
 * colour that can change while the editor runs.
 */
import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Running block border",
  description: "Adds a colored highlight to the blocks that are currently being executed in a project.",
  tags: [],
  editorOnly: true,
  noTranslations: true,
  noCompiler: true,
  dynamicDisable: true,
  settings: [{ id: "highlight-color", name: "Highlight color", type: "color", default: "#0000ff", dynamic: true }],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
