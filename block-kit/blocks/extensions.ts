import { Colours } from "../colours.ts";
import type { BlockSvg } from "./block-svg.ts";

/** Named traits that a definition lists under `extensions`. */
const extensions: Readonly<Record<string, (block: BlockSvg) => void>> = {
  shape_statement(block) {
    block.setPreviousStatement(true);
    block.setNextStatement(true);
  },
  shape_hat(block) {
    block.startHat_ = true;
    block.setNextStatement(true);
  },
  shape_end(block) {
    block.setPreviousStatement(true);
  },
  output_number(block) {
    block.setOutput(true);
  },
  default_extension_colors(block) {
    const { primary, secondary, tertiary, quaternary } = Colours.pen;
    block.defaultExtensionColors_ = true;
    block.setColour(primary, secondary, tertiary, quaternary);
  },
  /** The block begins with the picture of its extension, for which every block has room. */
  zorbel_extension() {},
};

export function applyExtension(block: BlockSvg, name: string): void {
  const apply = extensions[name];
  if (apply) apply(block);
  else console.warn(`Block "${block.type}": unknown trait "${name}" is skipped`);
}
