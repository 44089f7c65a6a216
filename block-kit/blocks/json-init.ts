import * as Blockly from "blockly/core";
import { makeField } from "../fields/make-field.ts";
import type { BlockSvg } from "./block-svg.ts";
import { applyExtension } from "./extensions.ts";
import type { BlockArgument, BlockJson } from "./json.ts";

const { replaceMessageReferences } = Blockly.utils.parsing;

/** Stands for "%%", an escaped percent sign, while a text is taken apart. */
const PERCENT = "\ue000";

type Token = string | number;
/** What the messages without references to others consist of. */
const known = new Map<string, readonly Token[]>();

/** Splits "move %1 steps" into its texts and the numbers of its placeholders. */
function tokens(message: string): readonly Token[] {
  const found = known.get(message);
  if (found) return found;
  const parts = replaceMessageReferences(message.replaceAll("%%", PERCENT))
    .split(/(%\d+|\n)/)
    .map((part) => (/^%\d+$/.test(part) ? Number(part.slice(1)) : part.replaceAll(PERCENT, "%").trim()))
    .filter((part) => part !== "");
  if (!message.includes("%{")) known.set(message, parts);
  return parts;
}

/**
 * Adds the texts, fields and inputs of one message to a block. A placeholder without an argument is left out,
 * so that a block of an extension with a slip in its text still loads.
 */
export function interpolate(block: BlockSvg, message: string, args: readonly BlockArgument[], align?: string): void {
  let waiting: [Blockly.Field, string | undefined][] = [];
  const flush = (input: Blockly.Input) => {
    for (const [field, name] of waiting) input.appendField(field, name);
    waiting = [];
    if (align === "RIGHT") input.setAlign(Blockly.inputs.Align.RIGHT);
  };
  for (const token of tokens(message)) {
    if (typeof token === "string") {
      waiting.push([new Blockly.FieldLabel(token), undefined]);
      continue;
    }
    const argument = args[token - 1];
    if (!argument) continue;
    const name = argument.name ?? "";
    if (argument.type === "input_value" || argument.type === "input_statement") {
      const input = argument.type === "input_value" ? block.appendValueInput(name) : block.appendStatementInput(name);
      if (argument.check) input.setCheck(argument.check as string | string[]);
      flush(input);
    } else if (argument.type === "input_dummy") {
      flush(block.appendDummyInput(name));
    } else {
      const field = makeField(argument);
      if (field) waiting.push([field, argument.name]);
      else console.warn(`Block "${block.type}": unknown argument type "${argument.type}" is left out`);
    }
  }
  if (waiting.length) flush(block.appendDummyInput());
}

/** Shapes a fresh block after its definition. */
export function jsonInit(block: BlockSvg, json: BlockJson): void {
  if (json.colour !== undefined) {
    block.setColour(json.colour, json.colourSecondary, json.colourTertiary, json.colourQuaternary);
  }
  if (json.category !== undefined) block.category_ = json.category;
  for (let i = 0; json[`message${i}`] !== undefined; i++) {
    const align = json[`lastDummyAlign${i}`] as string | undefined;
    block.interpolate_(json[`message${i}`] as string, (json[`args${i}`] as BlockArgument[]) ?? [], align);
  }
  if (json.inputsInline !== undefined) block.inputsInline = json.inputsInline;
  if (json.output !== undefined) block.setOutput(true, json.output);
  if (json.outputShape !== undefined) block.setOutputShape(json.outputShape);
  if (json.previousStatement !== undefined) block.setPreviousStatement(true, json.previousStatement);
  if (json.nextStatement !== undefined) block.setNextStatement(true, json.nextStatement);
  if (json.checkboxInFlyout !== undefined) block.setCheckboxInFlyout(json.checkboxInFlyout);
  if (json.tooltip !== undefined) block.setTooltip(replaceMessageReferences(json.tooltip));
  for (const name of json.extensions ?? []) applyExtension(block, name);
}
