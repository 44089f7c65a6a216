import * as Blockly from "blockly/core";
import { SQUARE } from "../render/outline.ts";
import type { BlockSvg } from "./block-svg.ts";

/** A type without a definition: a grey block that keeps and shows everything stored in it. */
const placeholder = {
  init(this: BlockSvg) {
    this.jsonInit({
      message0: this.type.replace(/%/g, "% "),
      colour: "#9a9a9a",
      colourSecondary: "#8a8a8a",
      colourTertiary: "#747474",
      inputsInline: true,
      outputShape: SQUARE,
    });
  },
};

/** Makes a block whose type may be unknown. Its connections follow from the place where it stands. */
export function withDefinition<T>(type: string, make: () => T): T {
  if (type in Blockly.Blocks) return make();
  Blockly.Blocks[type] = placeholder;
  try {
    return make();
  } finally {
    delete Blockly.Blocks[type];
  }
}
