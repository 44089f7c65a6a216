/*
 * Offers padding, corners and notches as three percentages, together with presets and a notice
 * about scripts that may overlap for others. Each setting is dynamic, and the script answers every
 * change event by reading all three again.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * The setting ids are repeated as plain strings in chosen-shape.ts and in the values of each
 * preset, so a renamed id has to change there too. Each preset gives all three values, so nothing
 * of the former choice remains, and they have to stay within min and max. The defaults of 70, 300
 * and 0 equal none of the presets.
 */
export default {
  name: "Customizable block shape",
  description: "Adjust the padding, corner radius, and notch height of blocks.",
  tags: ["theme"],
  enabledByDefault: true,
  editorOnly: true,
  noTranslations: true,
  dynamicDisable: true,
  info: [
    {
      id: "paddingWarning",
      text: "Decreasing the padding size is only visible to you, so when your projects are viewed by other users, your scripts may overlap.",
      type: "notice",
    },
  ],
  settings: [
    {
      id: "paddingSize",
      name: "Padding size (50-200%)",
      type: "integer",
      min: 50,
      max: 200,
      default: 70,
      dynamic: true,
    },
    { id: "cornerSize", name: "Corner size (0-300%)", type: "integer", min: 0, max: 300, default: 300, dynamic: true },
    { id: "notchSize", name: "Notch height (0-150%)", type: "integer", min: 0, max: 150, default: 0, dynamic: true },
  ],
  presets: [
    {
      id: "default3",
      name: "3.0 Blocks",
      description: "The regular appearance of Zorbel 3.0 blocks",
      values: { paddingSize: 100, cornerSize: 100, notchSize: 100 },
    },
    {
      id: "default2",
      name: "2.0 Blocks",
      description: "An appearance similar to Zorbel 2.0 blocks",
      values: { paddingSize: 70, cornerSize: 150, notchSize: 75 },
    },
    {
      id: "flat3",
      name: "3.0 Flat",
      description: "Zorbel 3.0 blocks with notches and corners removed",
      values: { paddingSize: 100, cornerSize: 0, notchSize: 0 },
    },
    {
      id: "flat2",
      name: "2.0 Flat",
      description: "Zorbel 2.0 blocks with notches and corners removed",
      values: { paddingSize: 70, cornerSize: 0, notchSize: 0 },
    },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
