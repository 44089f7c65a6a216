import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "Markdown注释编辑器",
  description:
    "为注释框添加Markdown编辑和预览功能，支持标题、粗体、斜体、代码和链接等语法。使用快捷键 Ctrl+M 快速切换编辑/预览模式",
  tags: ["editor", "comments", "markdown"],
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  userscripts: [{ url: "userscript.js" }],
  userstyles: [{ url: "userstyle.css" }],
} satisfies AddonManifest;
