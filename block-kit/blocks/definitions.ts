import * as Blockly from "blockly/core";
import {
  type BlockEntry,
  blockCatalog,
  menuShadows,
  valueShadowFields,
  variableFieldTypes,
} from "#runtime/blocks/catalog.ts";
import { type BlockColours, Colours, type Shades } from "../colours.ts";
import { isEnglishWanted } from "../messages/in-english.ts";
import { HEXAGONAL, ROUND, SQUARE } from "../render/outline.ts";
import type { BlockSvg } from "./block-svg.ts";
import type { BlockArgument, BlockJson } from "./json.ts";
import { menuActions, menuOptions, propertyOptions } from "./menus.ts";

/** `category_` and colours of the blocks in each toolbox category. */
const categories: Readonly<Record<string, { name: string; colours: keyof BlockColours }>> = {
  motion: { name: "motion", colours: "motion" },
  looks: { name: "looks", colours: "looks" },
  sound: { name: "sounds", colours: "sounds" },
  events: { name: "events", colours: "event" },
  control: { name: "control", colours: "control" },
  sensing: { name: "sensing", colours: "sensing" },
  operators: { name: "operators", colours: "operators" },
  variables: { name: "data", colours: "data" },
  lists: { name: "data-lists", colours: "data_lists" },
  myBlocks: { name: "more", colours: "more" },
};

/** The toolbox id of a block's category; names of extensions are their own id. */
export function toolboxIdOf(category: string): string {
  if (category === "list") return "lists";
  return Object.keys(categories).find((id) => categories[id].name === category) ?? category;
}

/** The key of a category's colours, by its toolbox id; extensions have none. */
export const colourKeyOf = (id: string): keyof BlockColours | undefined => categories[id]?.colours;

/** Pictures inside blocks, by opcode, in the size at which they are drawn. */
const pictures: Readonly<Record<string, { file: string; size: number }>> = {
  event_whenflagclicked: { file: "green-flag.svg", size: 24 },
  motion_turnright: { file: "rotate-right.svg", size: 24 },
  motion_turnleft: { file: "rotate-left.svg", size: 24 },
};
const loops = new Set([
  "control_repeat",
  "control_forever",
  "control_repeat_until",
  "control_while",
  "control_for_each",
]);

const colours = ({ primary, secondary, tertiary, quaternary }: Shades) => ({
  colour: primary,
  colourSecondary: secondary,
  colourTertiary: tertiary,
  colourQuaternary: quaternary,
});

const picture = (block: BlockSvg, file: string, size: number): BlockArgument => ({
  type: "field_image",
  src: `${block.workspace.options.pathToMedia ?? ""}${file}`,
  width: size,
  height: size,
  flip_rtl: file === "repeat.svg",
});

/** What stands behind the placeholders of a block's text: picture, fields, value inputs. */
function argumentsOf(block: BlockSvg, opcode: string, entry: BlockEntry): BlockArgument[] {
  const own = pictures[opcode];
  const fields = entry.fields.map(({ name, value }): BlockArgument => {
    const type = variableFieldTypes[name];
    if (type !== undefined && (entry.menus[name]?.from ?? "") !== "") {
      return opcode === "data_variable" || opcode === "data_listcontents"
        ? { type: "field_variable_getter", name, variableType: type }
        : { type: "field_variable", name, variableType: type };
    }
    const menu = entry.menus[name];
    if (!menu) return { type: "field_label", name, text: value };
    const options = () => (name === "PROPERTY" ? propertyOptions(block, name, menu) : menuOptions(name, menu));
    // Names of the project have no first one of their own; the menu knows it.
    return { type: "field_dropdown", name, options, value: value || undefined };
  });
  const inputs = entry.inputs
    .filter(({ accepts }) => accepts !== "statement")
    .map(
      ({ name, accepts }): BlockArgument => ({
        type: "input_value",
        name,
        ...(accepts === "boolean" ? { check: "Boolean" } : {}),
      }),
    );
  return [...(own ? [picture(block, own.file, own.size)] : []), ...fields, ...inputs];
}

/** The definition of a block of the catalogue, in the language and colours of the moment. */
export function catalogJson(block: BlockSvg, opcode: string): BlockJson {
  const entry = blockCatalog[opcode];
  const category = categories[entry.category];
  const key = opcode.toUpperCase();
  const json: BlockJson = {
    type: opcode,
    message0: Blockly.Msg[key] ?? opcode,
    args0: argumentsOf(block, opcode, entry),
    inputsInline: true,
    category: category.name,
    ...colours(Colours[category.colours] as Shades),
  };
  let line = 1;
  const mouths = entry.inputs.filter(({ accepts }) => accepts === "statement");
  mouths.forEach(({ name }, i) => {
    if (i) json[`message${line++}`] = Blockly.Msg.CONTROL_ELSE;
    json[`message${line}`] = "%1";
    json[`args${line++}`] = [{ type: "input_statement", name }];
  });
  if (loops.has(opcode)) {
    json[`message${line}`] = "%1";
    json[`lastDummyAlign${line}`] = "RIGHT";
    json[`args${line}`] = [picture(block, "repeat.svg", 24)];
  }
  if (entry.kind === "reporter") Object.assign(json, { output: null, outputShape: ROUND });
  else if (entry.kind === "boolean") Object.assign(json, { output: "Boolean", outputShape: HEXAGONAL });
  else json.outputShape = SQUARE;
  if (entry.kind === "command") json.extensions = [entry.terminal ? "shape_end" : "shape_statement"];
  if (entry.kind === "hat") json.extensions = ["shape_hat"];
  if (entry.monitor) json.checkboxInFlyout = true;
  return json;
}

/** A menu that fills a slot: the darker body of its category with an arrow. */
function menuShadowJson(opcode: string): BlockJson {
  const { category, field, menu } = menuShadows[opcode];
  const { name, colours: key } = categories[category];
  const { secondary, tertiary, quaternary } = Colours[key] as Shades;
  const type = variableFieldTypes[field];
  return {
    type: opcode,
    message0: "%1",
    args0: [
      type === "broadcast_msg"
        ? { type: "field_variable", name: field, variableType: type }
        : { type: "field_dropdown", name: field, options: () => menuOptions(field, menu), actions: menuActions(menu) },
    ],
    category: name,
    output: null,
    outputShape: ROUND,
    colour: secondary,
    colourSecondary: secondary,
    colourTertiary: tertiary,
    colourQuaternary: quaternary,
  };
}

/** Field types of the plain values that are typed into slots. */
const valueFields: Readonly<Record<string, BlockArgument>> = {
  math_number: { type: "field_number" },
  math_integer: { type: "field_number", precision: 1 },
  math_whole_number: { type: "field_number", min: 0, precision: 1 },
  math_positive_number: { type: "field_number", min: 0 },
  math_angle: { type: "field_angle", value: 90 },
  text: { type: "field_input" },
  colour_picker: { type: "field_colour_slider" },
  note: { type: "field_note", value: 60 },
};

function valueShadowJson(opcode: string): BlockJson {
  const field = Colours.textField;
  return {
    type: opcode,
    message0: "%1",
    args0: [{ ...valueFields[opcode], name: valueShadowFields[opcode] }],
    output: null,
    outputShape: ROUND,
    colour: field,
    colourSecondary: field,
    colourTertiary: field,
    colourQuaternary: field,
  };
}

type Definition = { init(this: BlockSvg): void };

const define = (json: (block: BlockSvg) => BlockJson): Definition => ({
  init() {
    this.jsonInit(json(this));
  },
});

/** Defines blocks from their JSON form; an existing type is replaced. */
export function defineBlocksWithJsonArray(list: readonly BlockJson[]): void {
  for (const json of list) {
    if (json.type) Blockly.Blocks[json.type] = define(() => (isEnglishWanted() && json.english?.()) || json);
  }
}

/** Puts all blocks of the core categories and the values for their slots into the table of definitions. */
export function defineCatalogBlocks(table: Record<string, unknown>): void {
  for (const [opcode, { category }] of Object.entries(blockCatalog)) {
    if (category in categories) table[opcode] ??= define((block) => catalogJson(block, opcode));
  }
  for (const [opcode, { category }] of Object.entries(menuShadows)) {
    if (category in categories) table[opcode] = define(() => menuShadowJson(opcode));
  }
  for (const opcode of Object.keys(valueShadowFields)) table[opcode] = define(() => valueShadowJson(opcode));
}
