/*
 * Builds the definition of an extension block whose text, arguments and shape are known only once
 * an instance gets its mutation. `init` sets up colours and category and leaves the block without
 * content. `domToMutation` then parses the JSON in the `blockInfo` attribute, applies a shape by
 * block type, then any colours, and last adds the text and inputs. `mutationToDom` hands the same
 * JSON text back, so a block made from it takes the same form.
 */
import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import type { BlockArgument } from "#block-kit/blocks/json.ts";
import { ArgumentType, type BlockInfo, BlockShape, BlockType } from "#runtime/extensions/api.ts";
import type { BlockEntry, BlockJson, ExtensionRecord } from "#runtime/extensions/records.ts";
import { shadesOf } from "#runtime/util/colour.ts";

interface DynamicBlock extends BlockSvg {
  blockInfoText: string;
  needsBlockInfoUpdate: boolean;
}

type Shape = (block: DynamicBlock, info: BlockInfo) => void;

const command: Shape = (block, { isTerminal }) => {
  block.setOutputShape(BlockShape.SQUARE);
  block.setPreviousStatement(true);
  block.setNextStatement(!isTerminal);
};
/**
 * Without a previous connection, nothing can be attached above it.
 */
const hat: Shape = (block) => {
  block.setOutputShape(BlockShape.SQUARE);
  block.setNextStatement(true);
};

const shapes: Readonly<Record<string, Shape>> = {
  [BlockType.COMMAND]: command,
  [BlockType.CONDITIONAL]: command,
  [BlockType.LOOP]: command,
  [BlockType.HAT]: hat,
  [BlockType.EVENT]: hat,
  [BlockType.REPORTER]: (block, { disableMonitor }) => {
    block.setOutput(true);
    block.setOutputShape(BlockShape.ROUND);
    block.setCheckboxInFlyout(!disableMonitor);
  },
  [BlockType.BOOLEAN]: (block) => {
    block.setOutput(true);
    block.setOutputShape(BlockShape.HEXAGONAL);
  },
};

/** The text with a numbered place for each argument, and the slots for them in the same order. */
function readText(info: BlockInfo): [text: string, slots: BlockArgument[]] {
  const slots: BlockArgument[] = [];
  // Percent signs are doubled first, or the numbered places put in afterwards would be doubled
  // too. "grow [N] by 5%" becomes "grow %1 by 5%%", with one slot named N.
  const text = info.text.replace(/%/g, "%%").replace(/\[(.+?)\]/g, (_match, name: string) => {
    // A name without a declared argument still gets a slot: a value input that has no type check.
    const { type, dataURI: src } = info.arguments[name] ?? {};
    if (type === ArgumentType.IMAGE) slots.push({ type: "field_image", src, width: 24, height: 24 });
    else slots.push({ type: "input_value", name, ...(type === ArgumentType.BOOLEAN ? { check: "Boolean" } : {}) });
    return `%${slots.length}`;
  });
  return [text, slots];
}

/** A block whose text and shape come with each single one, in its mutation. */
export function defineDynamicExtensionBlock(extension: ExtensionRecord, { blockIconURI }: BlockEntry, json: BlockJson) {
  return {
    init(this: DynamicBlock) {
      const { type, colour, colourSecondary, colourTertiary, colourQuaternary } = json;
      this.jsonInit({
        type,
        inputsInline: true,
        category: extension.name,
        ...({ colour, colourSecondary, colourTertiary, colourQuaternary } as Record<string, string>),
        extensions: (blockIconURI ?? extension.blockIconURI) ? ["zorbel_extension"] : [],
      });
      this.blockInfoText = "{}";
      this.needsBlockInfoUpdate = true;
    },

    mutationToDom(this: DynamicBlock): Element {
      const mutation = document.createElement("mutation");
      mutation.setAttribute("blockInfo", this.blockInfoText);
      return mutation;
    },

    domToMutation(this: DynamicBlock, mutation: Element) {
      const text = mutation.getAttribute("blockInfo");
      if (!text) return;
      // A second pass would add the inputs again. Empty text returns earlier and leaves the flag
      // set, so a later mutation is still accepted.
      if (!this.needsBlockInfoUpdate) throw new Error("Attempted to update block info twice");
      this.needsBlockInfoUpdate = false;
      this.blockInfoText = text;
      const info = JSON.parse(text) as BlockInfo;
      shapes[info.blockType]?.(this, info);
      const { color1, color2, color3 } = info;
      // One given colour is enough: with only `color2`, the main colour stays the block's own and
      // the tertiary is derived from that.
      if (color1 ?? color2 ?? color3) {
        const colour = color1 ?? this.colour_;
        const [secondary, tertiary] = shadesOf(colour);
        this.setColour(colour, color2 ?? secondary, color3 ?? tertiary);
      }
      this.interpolate_(...readText(info));
    },
  };
}
