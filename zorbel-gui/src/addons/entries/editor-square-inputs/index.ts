import type { AddonPublicAPI, AddonResources } from "../../api.ts";
import { refreshAllBlocks } from "../../shared/refresh-all-blocks.ts";

/** Which setting makes the blocks square that hold typed values. */
const settingOf: Record<string, string> = {
  text: "text",
  argument_editor_string_number: "text",
  math_number: "number",
  math_integer: "number",
  math_whole_number: "number",
  math_positive_number: "number",
  math_angle: "number",
  note: "number",
  colour_picker: "color",
};

async function userscript({ addon: { settings, tab } }: AddonPublicAPI): Promise<void> {
  const { BlockSvg, OUTPUT_SHAPE_SQUARE } = await tab.traps.getBlockly();
  tab.wrap(BlockSvg.prototype, "jsonInit", function (next, json) {
    const setting = settingOf[this.type];
    next(setting && settings.get(setting) ? { ...json, outputShape: OUTPUT_SHAPE_SQUARE } : json);
  });
  // A block has its shape from the moment when it is made.
  tab.whileEnabled((signal) => {
    settings.addEventListener("change", refreshAllBlocks, { signal });
    refreshAllBlocks();
    return refreshAllBlocks;
  });
}

export const resources: AddonResources = { "userscript.js": userscript };
