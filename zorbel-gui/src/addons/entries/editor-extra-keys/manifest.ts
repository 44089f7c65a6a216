/*
 * Declares the extra key options to the addon system, with notices about where the added keys
 * work. The three setting ids double as the keys of the groups in index.ts, which passes them to
 * settings.get, so a group needs the same name in both files.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * With the three settings at their default of false, the dropdowns still gain Enter, minus, comma
 * and dot, because index.ts adds those without asking for a setting.
 */
export default {
  name: "Extra key options",
  description:
    'Adds more keys to the "key () pressed?" and "when () key pressed" block dropdowns, such as enter, dot, comma, and more. These keys will work even for users who do not have this addon.',
  tags: [],
  editorOnly: true,
  dynamicDisable: true,
  info: [
    {
      id: "experimentalKeysWarn",
      text: 'The "experimental keys" include equals, slash, semicolon and more. They may not work on all operating systems or keyboard layouts.',
      type: "notice",
    },
    {
      id: "shiftKeysWarn",
      text: 'The "Shift keys" include keys which typically require the Shift key and a number key, like hashtag, exclamation mark and more. These keys only work with the "when () key pressed" block and do not work on all operating systems or keyboard layouts.',
      type: "notice",
    },
    {
      id: "pqKeysWarn",
      text: 'The "Pellora keys" will only work in Pellora or Kelvra, not in Zorbel.',
      type: "warning",
    },
  ],
  settings: [
    { id: "experimentalKeys", name: "Show experimental keys", type: "boolean", default: false, dynamic: true },
    { id: "shiftKeys", name: "Show Shift keys", type: "boolean", default: false, dynamic: true },
    { id: "pqKeys", name: "Show Pellora keys", type: "boolean", default: false, dynamic: true },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
