/*
 * Turns an extension's description into a record with JSON definitions for its blocks, its menus
 * that take reporters and its own value kinds. The menus are read first, because block arguments
 * look them up, and the colours are settled before any definition copies them. Entries of a menu
 * given by a function's name come through the reader passed in, when the menu's options are asked
 * for. An English twin of the record is made by the same path on first demand and shared by its
 * entries.
 */
import { idMap } from "../model/records.ts";
import { shadesOf } from "../util/colour.ts";
import { inEnglish, maybeFormatMessage } from "../util/messages.ts";
import {
  type ArgumentInfo,
  ArgumentType,
  type BlockInfo,
  BlockType,
  type CustomFieldType,
  type ExtensionInfo,
  type MenuInfo,
  type MenuItem,
} from "./api.ts";

/** The colour of extensions that choose none; themes recolour it. */
const defaultColours = ["#0fbd8c", "#0da57a", "#0b8e69"] as const;

export interface MenuRecord {
  acceptReporters: boolean;
  /** Entries as the extension gave them, or the name of its function. */
  items: readonly MenuItem[] | string;
  /** What the menu shows when it is opened now. */
  options(): [text: string, value: string][];
}

/** A block definition in the kit's JSON form. `english` gives the same one in English. */
export type BlockJson = Record<string, unknown> & { type: string; english?: () => BlockJson };

export interface BlockEntry {
  /** Missing on buttons, labels and gaps. */
  json?: BlockJson;
  /**
   * Empty for menu blocks and value kinds, whose JSON says all there is.
   */
  info: Partial<BlockInfo> & { separator?: true };
  blockIconURI?: string;
}

/** What is known of a loaded extension; the editor defines its blocks from it. */
export interface ExtensionRecord {
  id: string;
  name: string;
  color1: string;
  color2: string;
  color3: string;
  blockIconURI?: string;
  menuIconURI?: string;
  docsURI?: string;
  showStatusButton?: true;
  customFieldTypes: Record<string, CustomFieldType & { zorbelBlocksDefinition: BlockEntry }>;
  menus: BlockEntry[];
  blocks: BlockEntry[];
  menuInfo: Record<string, MenuRecord>;
}

/** The opcodes of its blocks, menu blocks and those of its own value kinds included. */
export const opcodesOf = ({ blocks, customFieldTypes, menus }: ExtensionRecord): string[] =>
  [
    ...blocks,
    ...menus,
    ...Object.values(customFieldTypes).map(({ zorbelBlocksDefinition }) => zorbelBlocksDefinition),
  ].flatMap(({ json }) => json?.type ?? []);

/** Gives the entries of a menu whose extension makes them up at each opening. */
export type MenuReader = (functionName: string) => readonly MenuItem[];

/**
 * Null and undefined become an empty text, while 0 stays "0".
 */
const toText = (value: unknown): string => String(maybeFormatMessage(value) ?? "");

/** An entry may also be a pair, or have a text or a value alone. */
function menuOption(item: MenuItem): [text: string, value: string] {
  if (typeof item !== "object") return [toText(item), String(item)];
  // The default works for undefined alone: ["Up"] gives "Up" as text and value. An entry { value:
  // "a" } has no text and shows "a".
  const [text, value = text] = Array.isArray(item) ? item : [item.text, item.value];
  return [toText(text ?? value), String(value)];
}

// What a sandboxed extension leaves undefined arrives as null.
const menuOptions = (items: readonly MenuItem[]): [text: string, value: string][] =>
  items.filter((item) => (item ?? null) !== null).map(menuOption);

/**
 * Array.isArray by itself does not narrow a readonly list out of a union, and readMenu needs that
 * to reach the long form's members.
 */
const isList = (menu: unknown): menu is readonly MenuItem[] => Array.isArray(menu);

function readMenu(menu: MenuInfo | readonly MenuItem[] | string, readItems: MenuReader): MenuRecord {
  // The short form, a list or a function's name, takes no reporters.
  const isShort = typeof menu === "string" || isList(menu);
  const items = isShort ? menu : menu.items;
  return {
    acceptReporters: !isShort && menu.acceptReporters === true,
    items,
    // Worked out anew at each call, so a function is asked again and the texts are formatted
    // again.
    options: () => menuOptions(typeof items === "string" ? readItems(items) : items),
  };
}

/** The shadow block and the field of a value kind that the extension brings itself. */
export const customFieldOf = (id: string, name: string): string => `field_${id}_${name}`;

/** Turns an extension's description into its record. */
export function makeRecord(info: ExtensionInfo, readItems: MenuReader): ExtensionRecord {
  const { id } = info;
  const menuInfo = idMap<MenuRecord>();
  // Has to come before the blocks: makeArgument picks between a dropdown and an input by what it
  // finds in menuInfo.
  for (const [name, menu] of Object.entries(info.menus ?? {})) menuInfo[name] = readMenu(menu, readItems);
  // Shades follow the extension's own main colour if it has one; color2 and color3 given by it
  // still win below.
  const [secondary, tertiary] = info.color1 ? shadesOf(info.color1) : defaultColours.slice(1);
  const record: ExtensionRecord = {
    id,
    name: toText(info.name) || id,
    color1: info.color1 ?? defaultColours[0],
    color2: info.color2 ?? secondary,
    color3: info.color3 ?? tertiary,
    customFieldTypes: {},
    menus: [],
    blocks: [],
    menuInfo,
  };
  // Empty strings are left out too, so a later fallback with ?? sees them as missing.
  for (const name of ["blockIconURI", "menuIconURI", "docsURI"] as const) if (info[name]) record[name] = info[name];
  if (info.showStatusButton === true) record.showStatusButton = true;
  // Spread into the definitions below. The theme extension is added only where the main colour is
  // the default, so an extension's own colour is not recoloured by it.
  const colours = {
    colour: record.color1,
    colourSecondary: record.color2,
    colourTertiary: record.color3,
    colourQuaternary: record.color3,
    ...(info.color1 ? {} : { extensions: ["default_extension_colors"] }),
  };
  // A value kind becomes a block holding just its field. Block and field share one name, which
  // slotXml uses for both the shadow's type and its field. A null output fits any input.
  for (const [name, type] of Object.entries(info.customFieldTypes ?? {})) {
    const field = customFieldOf(id, name);
    const { output = null, outputShape = 2 } = type;
    const args0 = [{ type: field, name: field }];
    const json = { type: field, message0: "%1", args0, inputsInline: true, output, outputShape, ...colours };
    record.customFieldTypes[name] = { ...type, zorbelBlocksDefinition: { json, info: {} } };
  }
  // Menus that take no reporters become dropdowns within the blocks that use them and need no
  // block of their own.
  for (const [name, menu] of Object.entries(menuInfo)) {
    if (!menu.acceptReporters) continue;
    const json = {
      type: `${id}_menu_${name}`,
      message0: "%1",
      args0: [{ type: "field_dropdown", name, options: optionsOf(menu) }],
      inputsInline: true,
      output: "String",
      outputShape: 2,
      ...colours,
    };
    record.menus.push({ json, info: {} });
  }
  for (const block of info.blocks ?? []) if (isEntry(block)) record.blocks.push(makeEntry(block, record, colours));
  // Few ask for it.
  let english: ExtensionRecord | undefined;
  // Value kinds are passed over, as their message is a bare "%1" with no text to translate.
  for (const { json } of [...record.menus, ...record.blocks]) {
    if (!json) continue;
    json.english = () => {
      // The twin's entries get such functions as well, but none runs until called, so this does
      // not go on without end.
      english ??= inEnglish(() => makeRecord(info, readItems));
      // Types are built from the id and the opcode or menu name, not from translated text, so they
      // match in both records.
      return [...english.menus, ...english.blocks].find((entry) => entry.json?.type === json.type)!.json!;
    };
  }
  return record;
}

/** Fixed entries as a list, changing ones as a function that the open menu calls. */
function optionsOf(menu: MenuRecord) {
  // A fixed list is formatted once, when the definition is made.
  if (typeof menu.items !== "string") return menu.options();
  return () => {
    const options = menu.options();
    // A menu without entries cannot be shown.
    return options.length > 0 ? options : [["", ""]];
  };
}

const isPlain = (type: string | undefined): boolean => type === BlockType.BUTTON || type === BlockType.LABEL;

/** Extensions made for other editors also list things that are no blocks, which would show as empty ones. */
const isEntry = (block: Partial<BlockInfo> | "---"): boolean =>
  block === "---" || Boolean(block.opcode) || isPlain(block.blockType);

function makeEntry(
  block: Partial<BlockInfo> | "---",
  record: ExtensionRecord,
  colours: Record<string, unknown>,
): BlockEntry {
  if (block === "---") return { info: { separator: true } };
  const given: unknown = block.text ?? block.opcode;
  // A list gives one line for the head and one after each mouth; a single text is a list of one.
  const lines = Array.isArray(given) ? given.map(toText) : [toText(given)];
  const text = lines.join(" ");
  if (isPlain(block.blockType)) {
    // Buttons and labels keep no opcode and get no JSON, so no block is defined for them.
    const { opcode: _opcode, ...info } = block;
    return { info: { ...info, text } };
  }
  // A copy with arguments of its own, so that formatting the defaults leaves the extension's
  // description as it was.
  const info: BlockInfo = {
    ...block,
    opcode: String(block.opcode),
    blockType: block.blockType ?? BlockType.COMMAND,
    text,
    arguments: {},
  };
  for (const [name, argument] of Object.entries(block.arguments ?? {})) {
    const defaultValue = maybeFormatMessage(argument.defaultValue);
    info.arguments[name] = defaultValue === undefined ? { ...argument } : { ...argument, defaultValue };
  }
  // The arguments must be filled in by now, since makeJson looks them up by name and counts them.
  const entry: BlockEntry = { json: makeJson(info, lines, record, colours), info };
  if (block.blockIconURI) entry.blockIconURI = block.blockIconURI;
  return entry;
}

/**
 * Null lets any block connect there. Hats and events have no previousStatement, so nothing fits
 * above them.
 */
const shapes: Readonly<Record<string, Record<string, unknown>>> = {
  [BlockType.COMMAND]: { outputShape: 3, previousStatement: null, nextStatement: null },
  [BlockType.CONDITIONAL]: { outputShape: 3, previousStatement: null, nextStatement: null },
  [BlockType.LOOP]: { outputShape: 3, previousStatement: null, nextStatement: null },
  [BlockType.REPORTER]: { outputShape: 2, output: "String" },
  [BlockType.BOOLEAN]: { outputShape: 1, output: "Boolean" },
  [BlockType.HAT]: { outputShape: 3, nextStatement: null },
  [BlockType.EVENT]: { outputShape: 3, nextStatement: null },
};

function makeJson(
  info: BlockInfo,
  lines: readonly string[],
  record: ExtensionRecord,
  colours: Record<string, unknown>,
): BlockJson {
  const { blockType } = info;
  // The order of the spreads matters where keys repeat: later ones win. An unknown block type
  // takes the shape of a command.
  const json: BlockJson = {
    type: `${record.id}_${info.opcode}`,
    inputsInline: true,
    category: record.name,
    ...colours,
    ...(shapes[blockType] ?? shapes[BlockType.COMMAND]),
  };
  // The block's own main colour brings new shades with it, and the two steps after it replace
  // those if color2 or color3 is given.
  if (info.color1) {
    const [colourSecondary, colourTertiary] = shadesOf(info.color1);
    Object.assign(json, { colour: info.color1, colourSecondary, colourTertiary, colourQuaternary: colourTertiary });
  }
  if (info.color2) json.colourSecondary = info.color2;
  if (info.color3) Object.assign(json, { colourTertiary: info.color3, colourQuaternary: info.color3 });
  if (info.isTerminal) delete json.nextStatement;
  // A reporter with arguments has no single value to watch, so it gets no checkbox.
  const hasMonitor = blockType === BlockType.REPORTER && Object.keys(info.arguments).length === 0;
  if (hasMonitor && !info.disableMonitor) json.checkboxInFlyout = true;

  // Numbers the rows without gaps: message0 with args0, then message1 with args1 and so on.
  let rows = 0;
  const addRow = (message: string, args: Record<string, unknown>[]) => {
    json[`message${rows}`] = message;
    json[`args${rows}`] = args;
    rows++;
  };
  const addText = (text: string, start = "", args: Record<string, unknown>[] = []) => {
    // Percent signs are doubled before the placeholders go in, so "turn [N] by 5%" becomes "turn
    // %1 by 5%%". A name without a declared argument gets a plain input. Arguments already in the
    // list shift the numbers: after an icon and its separator the first is %3.
    const message = text.replace(/%/g, "%%").replace(/\[(.+?)\]/g, (_match, name: string) => {
      args.push(makeArgument(name, info.arguments[name] ?? {}, record));
      return `%${args.length}`;
    });
    addRow(start + message, args);
  };
  // One mouth unless branchCount says otherwise; with 0 the joined text is used as for a command.
  const mouths = blockType === BlockType.LOOP || blockType === BlockType.CONDITIONAL ? (info.branchCount ?? 1) : 0;
  const head = mouths > 0 ? lines[0]! : info.text;
  const icon = info.blockIconURI ?? record.blockIconURI;
  if (icon) {
    // A new list, because the one in colours is shared by the other blocks.
    json.extensions = [...((colours.extensions as string[]) ?? []), "zorbel_extension"];
    const image = { type: "field_image", src: icon, width: 40, height: 40 };
    addText(head, "%1 %2 ", [image, { type: "field_vertical_separator" }]);
  } else addText(head);
  // With two mouths and the lines "if [C]" and "else", the rows are "if %1", SUBSTACK, "else" and
  // SUBSTACK2. A missing or empty line adds no row.
  for (let i = 1; i <= mouths; i++) {
    addRow("%1", [{ type: "input_statement", name: i === 1 ? "SUBSTACK" : `SUBSTACK${i}` }]);
    if (lines[i]) addText(lines[i]!);
  }
  return json;
}

function makeArgument(name: string, argument: ArgumentInfo, { menuInfo }: ExtensionRecord): Record<string, unknown> {
  // An image is part of the block's face and takes no input, so it comes before any look at menus.
  if (argument.type === ArgumentType.IMAGE) {
    const { dataURI: src, alt = "", flipRTL: flipRtl = false } = argument;
    return { type: "field_image", src, alt, flipRtl, width: 24, height: 24 };
  }
  const menu = argument.menu === undefined ? undefined : menuInfo[argument.menu];
  if (menu && !menu.acceptReporters) return { type: "field_dropdown", name, options: optionsOf(menu) };
  // Menus that take reporters end here as well: the input is plain, and the palette puts the menu
  // block into it as a shadow.
  return { type: "input_value", name, ...(argument.type === ArgumentType.BOOLEAN ? { check: "Boolean" } : {}) };
}
