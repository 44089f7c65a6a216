import type { AddonManifest } from "../../manifest.ts";

export default {
  name: "KelvraAgent",
  description: "An AI assistant that writes Zorbel code, based on the assistant of the Brisko editor.",
  tags: ["editor", "codeEditor"],
  enabledByDefault: true,
  userscripts: [{ url: "userscript.js", matches: ["projects"] }],
} satisfies AddonManifest;
