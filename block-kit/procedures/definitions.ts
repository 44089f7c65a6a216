/*
 * Defines the blocks behind custom blocks and builds the XML of a new definition. The call and the
 * head spread the shared members of custom-block.ts and add their own way of filling argument
 * slots. A definition is a hat holding a head, and the head carries the mutation with the code,
 * ids and names. The head shows its arguments as shadow reporters, which definitionXml nests in
 * the same order as the ids.
 */
import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { Colours } from "../colours.ts";
import { HEXAGONAL, ROUND, SQUARE } from "../render/outline.ts";
import { copyOf, element } from "../xml-element.ts";
import { type ArgumentKind, argumentKinds, parseList } from "./code.ts";
import { type CustomBlock, customBlockMembers, fillWithShadow, restoreSlot, type SavedSlots } from "./custom-block.ts";
import { procedureMenu } from "./edit.ts";

/**
 * Read anew on each call, so a block gets the colours that Colours.more holds when it is
 * initialised.
 */
const colours = () => {
  const { primary, secondary, tertiary, quaternary } = Colours.more;
  return { colour: primary, colourSecondary: secondary, colourTertiary: tertiary, colourQuaternary: quaternary };
};
const common = () => ({ ...colours(), category: "more", inputsInline: true });

/**
 * Kind "b" gives argument_reporter_boolean and any other kind argument_reporter_string_number.
 * Both results must stay keys of procedureBlocks.
 */
const argumentType = (kind: ArgumentKind) => `argument_reporter_${kind === "b" ? "boolean" : "string_number"}`;

/** The block that runs a custom block; as a reporter it gives the value that the definition returns. */
const procedures_call = {
  ...customBlockMembers,
  customContextMenu: procedureMenu,

  init(this: CustomBlock) {
    // The arrays are made here because one in the definition object would be shared by all calls.
    Object.assign(this, { procCode_: "", argumentIds_: [], warp_: false });
    this.jsonInit({ ...common(), extensions: ["shape_statement"], outputShape: SQUARE });
  },

  domToMutation(this: CustomBlock, mutation: Element) {
    const reporter = mutation.getAttribute("isreporter") === "true";
    // A missing attribute means a command. For a reporter the statement connections go first,
    // since Blockly refuses an output beside a previous connection.
    if (reporter !== !!this.outputConnection) {
      this.setPreviousStatement(!reporter);
      this.setNextStatement(!reporter);
      this.setOutput(reporter);
      this.setOutputShape(reporter ? ROUND : SQUARE);
    }
    customBlockMembers.domToMutation.call(this, mutation);
  },

  populateArgument_(
    this: CustomBlock,
    kind: ArgumentKind,
    _index: number,
    slots: SavedSlots,
    id: string,
    input: Blockly.Input,
  ) {
    // Slots are looked up by argument id, not position, so contents stay with their argument when
    // the order changes.
    const full = restoreSlot(input, slots[id]);
    if (full || kind === "b") return;
    if (kind === "n") fillWithShadow(input, "math_number", "NUM", "1");
    else fillWithShadow(input, "text", "TEXT", "");
  },
};

/** The head of a definition as it lies inside the hat: labels, and the arguments to be dragged out. */
const procedures_prototype = {
  ...customBlockMembers,
  customContextMenu: procedureMenu,

  init(this: CustomBlock) {
    Object.assign(this, { procCode_: "", argumentIds_: [], displayNames_: [], argumentDefaults_: [], warp_: false });
    this.jsonInit({ ...common(), output: null, outputShape: SQUARE });
  },

  mutationToDom(this: CustomBlock): Element {
    // Editing compares this text before and after, so a changed name alone is enough to fire a
    // change event.
    const mutation = customBlockMembers.mutationToDom.call(this);
    mutation.setAttribute("argumentnames", JSON.stringify(this.displayNames_));
    mutation.setAttribute("argumentdefaults", JSON.stringify(this.argumentDefaults_));
    return mutation;
  },

  populateArgument_(
    this: CustomBlock,
    kind: ArgumentKind,
    index: number,
    slots: SavedSlots,
    id: string,
    input: Blockly.Input,
  ) {
    const name = this.displayNames_[index] ?? "";
    // A restored reporter still shows its earlier name, so the current one is written into it.
    if (restoreSlot(input, slots[id])) input.connection?.targetBlock()?.setFieldValue(name, "VALUE");
    else fillWithShadow(input, argumentType(kind), "VALUE", name);
  },
};

const procedures_definition = {
  customContextMenu: procedureMenu,
  // The hat keeps no mutation of its own. The menu code reaches the head through the input
  // custom_block, so that name must match here, in definitionXml and in edit.ts.
  init(this: BlockSvg) {
    this.jsonInit({
      ...common(),
      message0: Blockly.Msg.PROCEDURES_DEFINITION,
      args0: [{ type: "input_value", name: "custom_block" }],
      extensions: ["shape_hat"],
    });
  },
};

/**
 * The label is the serializable kind because Blockly does not save plain labels, and the
 * argument's name would be lost.
 */
const argumentReporter = (output: string, outputShape: number) => ({
  init(this: BlockSvg) {
    this.jsonInit({
      ...common(),
      message0: "%1",
      args0: [{ type: "field_label_serializable", name: "VALUE", text: "" }],
      output,
      outputShape,
    });
  },
});

/** Ends the custom block and gives its value. */
const procedures_return = {
  init(this: BlockSvg) {
    this.jsonInit({
      ...common(),
      message0: Blockly.Msg.PROCEDURES_RETURN,
      args0: [{ type: "input_value", name: "VALUE" }],
      extensions: ["shape_end"],
      outputShape: SQUARE,
    });
  },
};

/** Found in older lists: names the custom block in a slot. */
const procedures_call_with_return = {
  init(this: BlockSvg) {
    this.jsonInit({
      ...common(),
      message0: "%1",
      args0: [{ type: "input_value", name: "PROCEDURE" }],
      output: null,
      outputShape: ROUND,
    });
  },
};

export const procedureBlocks = {
  procedures_call,
  procedures_prototype,
  procedures_definition,
  procedures_return,
  procedures_call_with_return,
  argument_reporter_string_number: argumentReporter("String", ROUND),
  argument_reporter_boolean: argumentReporter("Boolean", HEXAGONAL),
};

/** XML of a new definition whose head has this mutation, with its arguments to be dragged out. */
export function definitionXml(mutation: Element): Element {
  const definition = element("block", { type: "procedures_definition" });
  // The input takes a value, yet this tag works: Blockly finds inputs by name for either tag.
  const slot = element("statement", { name: "custom_block" });
  const prototype = element("shadow", { type: "procedures_prototype" });
  // An element has one parent, so appending the mutation itself would take it away from its
  // present place.
  prototype.append(copyOf(mutation));
  const [ids, names] = ["argumentids", "argumentnames"].map((name) => parseList(mutation.getAttribute(name)));
  // With ids ["x"], names ["size"] and one boolean argument, this adds a value "x" holding an
  // argument_reporter_boolean shadow whose VALUE is "size".
  for (const [index, kind] of argumentKinds(mutation.getAttribute("proccode") ?? "").entries()) {
    const input = element("value", { name: ids[index] });
    const reporter = element("shadow", { type: argumentType(kind) });
    const name = element("field", { name: "VALUE" });
    name.textContent = names[index] ?? "";
    reporter.append(name);
    input.append(reporter);
    prototype.append(input);
  }
  slot.append(prototype);
  definition.append(slot);
  return definition;
}
