/*
 * Turns a block into a short coloured label for the debugger's rows. `create` looks the block up,
 * previewOf picks a way to word it by its opcode, and the resulting Preview becomes a span.
 * Variables and arguments show their name, custom blocks their code, and other blocks the text of
 * their definition with "()" for each gap. Null means that there is nothing to show, and callers
 * have to expect it.
 */
import type { BlockArgument, BlockJson } from "#block-kit/blocks/json.ts";
import { readCode } from "#block-kit/procedures/code.ts";
import type { Blocks } from "#runtime/model/blocks.ts";
import type { BlockRecord } from "#runtime/model/records.ts";
import { element } from "#runtime/util/element.ts";
import { AddonHooks } from "../../../lib/addon-hooks.ts";
import type { AddonPublicAPI } from "../../api.ts";
import { definitionOf, piecesOf } from "../../shared/block-definition.ts";
import { pictureWordOf, sayPicture } from "../../shared/picture-words.ts";

/**
 * An empty text means no label at all. A category with a class of its own wins over `colour`,
 * which serves as the fallback.
 */
interface Preview {
  text: string;
  category?: string;
  colour?: string;
  shape?: "round" | "stacked";
}

/** Reporters that show the name in their first field, and what their colours are called. */
const named: Readonly<Record<string, string>> = {
  data_variable: "data",
  data_listcontents: "list",
  argument_reporter_string_number: "more",
  argument_reporter_boolean: "more",
};

/** Those that have a class for their colours. */
const categories = new Set(
  "motion looks sounds events control sensing operators data data-lists list more pen addon-custom-block".split(" "),
);

/** Blocks in one line, in their own colours. */
export class BlockPreviews {
  constructor(private readonly api: AddonPublicAPI) {}

  /** Nothing for plain texts, and for blocks that nobody knows. */
  create(blocks: Blocks, blockId: string): HTMLElement | null {
    const block = blocks.getBlock(blockId);
    const preview = block && this.previewOf(blocks, block);
    // Covers a missing block, an opcode without a preview and an empty text alike.
    if (!preview?.text) return null;
    const { category = "", colour, shape, text } = preview;
    const label = element("span", "za-debugger-block-preview za-block-color", text);
    if (shape) label.dataset.shape = shape;
    // A category outside the set has no class, so its colour is handed to the styles as a custom
    // property instead.
    if (categories.has(category)) label.classList.add(`za-block-color-${category}`);
    else if (colour) label.style.setProperty("--za-block-colored-background", colour);
    return label;
  }

  private previewOf(blocks: Blocks, block: Readonly<BlockRecord>): Preview | null {
    const { fields, inputs, mutation, opcode } = block;
    if (opcode === "text") return null;
    // A plain lookup would also find inherited keys such as "constructor"; hasOwn keeps those out.
    if (Object.hasOwn(named, opcode)) {
      return { text: String(Object.values(fields)[0]?.value ?? ""), category: named[opcode], shape: "round" };
    }
    if (opcode === "procedures_call") return this.procedure(mutation?.proccode);
    if (opcode === "procedures_definition") {
      // The definition block holds no code itself; it stands in the mutation of the prototype in
      // its custom_block input. A missing input or block leads to an empty text.
      const prototype = blocks.getBlock(inputs.custom_block?.block ?? "");
      const { text } = this.procedure(prototype?.mutation?.proccode);
      // While Blockly isn't there the whole chain gives undefined, so the text is empty and
      // `create` returns null.
      const define = AddonHooks.blockly?.ZorbelMsgs.translate("PROCEDURES_DEFINITION", "define %1") ?? "";
      // A function as replacement keeps signs like "$&" in a block's name literal; a string would
      // have them interpreted.
      return { text: define.replace("%1", () => text), category: "more" };
    }
    const json = definitionOf(opcode);
    return json && this.fromDefinition(json);
  }

  private procedure(code: unknown): Preview {
    const addonBlock = this.api.addon.tab.getCustomBlock(String(code));
    // An addon's block shows its display name, if that isn't empty, and any other block its code.
    // The lookup above may get "undefined" as a key, but the text falls back to an empty string.
    const text = readCode(addonBlock?.displayName || String(code ?? ""), "()");
    return { text, category: addonBlock ? "addon-custom-block" : "more" };
  }

  private fromDefinition(json: BlockJson): Preview {
    const { colour, extensions = [] } = json;
    const pieces = piecesOf(json).map((piece) => (typeof piece === "string" ? piece : this.argument(piece)));
    // `in` asks whether the key exists, not for its value: Blockly definitions use
    // `previousStatement: null` for a connection that takes anything.
    const isStacked =
      extensions.some((name) => ["shape_statement", "shape_hat", "shape_end"].includes(name)) ||
      "previousStatement" in json ||
      "nextStatement" in json;
    return {
      text: pieces.join("").replace(/\s+/g, " ").trim(),
      category: extensions.includes("default_extension_colors") ? "pen" : json.category,
      colour,
      shape: isStacked ? "stacked" : "round",
    };
  }

  /**
   * Pieces are joined without separators: "move ", an input and " steps" give "move () steps". An
   * image gives its word if one is known, otherwise nothing, and the gap left behind is closed by
   * the whitespace replacement in fromDefinition.
   */
  private argument({ src, type }: BlockArgument): string {
    // Mouths open below the text.
    if (type === "field_vertical_separator" || type === "input_statement") return "";
    if (type !== "field_image") return "()";
    const word = pictureWordOf(src);
    return word ? sayPicture(this.api, word) : "";
  }
}
