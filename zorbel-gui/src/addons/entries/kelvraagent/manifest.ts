import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "KelvraAgent",
  description: "基于 Brisko 编辑器 AI 助手插件开发的 AI 助手，可以编写 Zorbel 代码",
  tags: ["editor", "codeEditor"],
  enabledByDefault: true,
  userscripts: [{ url: "userscript.js", matches: ["projects"] }],
} satisfies AddonManifest;
