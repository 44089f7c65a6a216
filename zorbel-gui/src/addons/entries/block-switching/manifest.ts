/*
 * Declares the block switching add-on and the settings that its menu entries depend on, each of
 * which can change while the editor runs.
 */
import type { AddonManifest } from "../../manifest.ts";

/**
 * The ids are read elsewhere as plain strings. Those from "motion" to "extension" are also the
 * keys of the groups in switch-table.ts, so a renamed id would leave its group without a setting.
 * "za" guards the debugger's blocks, and "noop" the entry that stands for the block itself. Of the
 * values of "customargsmode" only "all" is compared, so a further value would act like "defOnly".
 * The script's url has to equal its key in `resources`.
 */
export default {
  name: "Block switching",
  description: "Right click on a block to switch it to a related block.",
  tags: ["recommended"],
  enabledByDefault: true,
  editorOnly: true,
  dynamicDisable: true,
  settings: [
    { id: "motion", name: "Motion blocks", type: "boolean", default: true, dynamic: true },
    { id: "looks", name: "Looks blocks", type: "boolean", default: true, dynamic: true },
    { id: "sound", name: "Sound blocks", type: "boolean", default: true, dynamic: true },
    { id: "event", name: "Event blocks", type: "boolean", default: true, dynamic: true },
    { id: "control", name: "Control blocks", type: "boolean", default: true, dynamic: true },
    { id: "operator", name: "Operator blocks", type: "boolean", default: true, dynamic: true },
    { id: "sensing", name: "Sensing blocks", type: "boolean", default: true, dynamic: true },
    { id: "data", name: "Data blocks", type: "boolean", default: true, dynamic: true },
    { id: "extension", name: "Extension blocks", type: "boolean", default: true, dynamic: true },
    {
      id: "za",
      name: "Addon blocks",
      type: "boolean",
      default: true,
      dynamic: true,
      if: { addonEnabled: ["debugger"] },
    },
    { id: "customargs", name: "Custom block parameters", type: "boolean", default: true, dynamic: true },
    {
      id: "customargsmode",
      name: "Shown custom block parameters options",
      type: "select",
      potentialValues: [
        { id: "defOnly", name: "Parameters in own custom block" },
        { id: "all", name: "Parameters in all custom blocks in sprite" },
      ],
      default: "defOnly",
      dynamic: true,
      if: { settings: { customargs: true } },
    },
    { id: "noop", name: "Show option to change block to self", type: "boolean", default: true, dynamic: true },
  ],
  userscripts: [{ url: "userscript.js" }],
} satisfies AddonManifest;
