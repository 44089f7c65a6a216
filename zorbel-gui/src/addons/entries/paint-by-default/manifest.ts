/*
 * Declares one setting for each kind of add button, with the entry its main action should be. The
 * userscript looks a setting up by the kind of the menu and hands its value over as the entry, so
 * both the setting ids and the ids of their values have to match the names the menus use.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * Sounds differ from the other three kinds: they offer "record" where those have "paint", and they
 * start with the library. A change takes effect at once, as the userscript listens for it and
 * reads the settings anew.
 */
export default {
  name: "Paint costume by default",
  description:
    'Changes the default action of "Choose a Sprite/Costume/Backdrop/Sound" buttons, which open the library by default.',
  tags: ["recommended"],
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  settings: [
    {
      id: "sprite",
      name: "Add sprite",
      type: "select",
      potentialValues: [
        { id: "library", name: "Library" },
        { id: "paint", name: "Paint" },
        { id: "surprise", name: "Surprise" },
        { id: "upload", name: "Upload" },
      ],
      default: "paint",
      dynamic: true,
    },
    {
      id: "costume",
      name: "Add costume",
      type: "select",
      potentialValues: [
        { id: "library", name: "Library" },
        { id: "paint", name: "Paint" },
        { id: "surprise", name: "Surprise" },
        { id: "upload", name: "Upload" },
      ],
      default: "paint",
      dynamic: true,
    },
    {
      id: "backdrop",
      name: "Add backdrop",
      type: "select",
      potentialValues: [
        { id: "library", name: "Library" },
        { id: "paint", name: "Paint" },
        { id: "surprise", name: "Surprise" },
        { id: "upload", name: "Upload" },
      ],
      default: "paint",
      dynamic: true,
    },
    {
      id: "sound",
      name: "Add sound",
      type: "select",
      potentialValues: [
        { id: "library", name: "Library" },
        { id: "record", name: "Record" },
        { id: "surprise", name: "Surprise" },
        { id: "upload", name: "Upload" },
      ],
      default: "library",
      dynamic: true,
    },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
