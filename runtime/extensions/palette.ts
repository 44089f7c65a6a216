/*
 * Writes the palette's XML from extension records, one category for each record. The entries that
 * suit the editing target become gaps, labels, buttons or blocks, and a block's arguments become
 * fields or slots with shadows inside it. Nothing is kept between calls. Block and shadow types
 * are put together here from the record's id in the same way as in the JSON definitions, so the
 * two must change together.
 */
import { monitorIdFor } from "../blocks/catalog.ts";
import type { Target } from "../model/target.ts";
import { escapeXml } from "../util/xml.ts";
import { type ArgumentInfo, ArgumentType, type BlockInfo, BlockType, TargetType } from "./api.ts";
import { type BlockEntry, customFieldOf, type ExtensionRecord } from "./records.ts";

/**
 * Undefined values are dropped, so optional ones can be passed as they are; false and empty
 * strings are still written.
 */
const attributes = (values: Record<string, unknown>): string =>
  Object.entries(values)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => ` ${name}="${escapeXml(String(value))}"`)
    .join("");

/** Shadow and field of a slot that holds a plain value. */
export const valueShadows: Readonly<Record<string, [opcode: string, field: string]>> = {
  [ArgumentType.STRING]: ["text", "TEXT"],
  [ArgumentType.NUMBER]: ["math_number", "NUM"],
  [ArgumentType.ANGLE]: ["math_angle", "NUM"],
  [ArgumentType.COLOR]: ["colour_picker", "COLOUR"],
  [ArgumentType.NOTE]: ["note", "NOTE"],
};

function slotXml(name: string, argument: ArgumentInfo, record: ExtensionRecord): string {
  const { id, menuInfo, customFieldTypes } = record;
  const menu = argument.menu === undefined ? undefined : menuInfo[argument.menu];
  const type = argument.type ?? "";
  const custom = Object.hasOwn(customFieldTypes, type) ? customFieldOf(id, type) : undefined;
  // A type found in neither place, such as a boolean or an image, leaves the opcode undefined and
  // ends in no slot.
  let [opcode, field] = custom ? [custom, custom] : (valueShadows[type] ?? []);
  let value = argument.defaultValue;
  if (menu) {
    // A fixed menu starts at its first entry if no default is given. A menu made up by a function
    // is not asked here; without a default its field is left out.
    if (typeof menu.items !== "string") value ??= menu.options()[0]?.[1];
    const fieldXml = (fieldName: string) =>
      value === undefined ? "" : `<field${attributes({ name: fieldName })}>${escapeXml(String(value))}</field>`;
    // Such a menu is a dropdown in the block itself, so it needs a bare field and no shadow.
    if (!menu.acceptReporters) return fieldXml(name);
    [opcode, field] = [`${id}_menu_${argument.menu}`, argument.menu!];
  }
  if (!opcode) return "";
  const content = value === undefined ? "" : `<field${attributes({ name: field })}>${escapeXml(String(value))}</field>`;
  return `<value${attributes({ name })}><shadow${attributes({ type: opcode })}>${content}</shadow></value>`;
}

function blockXml(info: BlockInfo, record: ExtensionRecord): string {
  const type = `${record.id}_${info.opcode}`;
  // A reporter and its monitor share the id.
  const id = info.blockType === BlockType.REPORTER ? monitorIdFor(type, null) : undefined;
  const mutation = info.isDynamic ? `<mutation${attributes({ blockInfo: JSON.stringify(info) })}></mutation>` : "";
  const slots = Object.entries(info.arguments).map(([name, argument]) => slotXml(name, argument, record));
  return `<block${attributes({ type, id })}>${mutation}${slots.join("")}</block>`;
}

function entryXml({ info }: BlockEntry, record: ExtensionRecord): string {
  if (info.separator) return `<sep gap="36"/>`;
  if (info.blockType === BlockType.LABEL) return `<label${attributes({ text: info.text })}></label>`;
  if (info.blockType === BlockType.BUTTON) {
    const callbackData = `${record.id}_${info.func ?? ""}`;
    return `<button${attributes({ text: info.text, callbackKey: "EXTENSION_CALLBACK", callbackData })}></button>`;
  }
  // What is left here has its opcode, block type and arguments filled in by makeEntry, which the
  // cast relies on.
  return blockXml(info as BlockInfo, record);
}

/** One palette category per extension, with the blocks that suit the target. */
export function extensionCategories(
  records: readonly ExtensionRecord[],
  target: Target | null | undefined,
): { id: string; xml: string }[] {
  // Without a target the palette is that of a sprite.
  const targetType = target?.isStage ? TargetType.STAGE : TargetType.SPRITE;
  return records.map((record) => {
    const { id, name, color1: colour, color2: secondaryColour, docsURI, showStatusButton } = record;
    // A missing filter suits both kinds of target, an empty list neither.
    const blocks = record.blocks.filter(
      ({ info }) => !info.hideFromPalette && (!info.filter || info.filter.includes(targetType)),
    );
    const docs = docsURI
      ? `<button${attributes({ text: "Open Documentation", callbackKey: "OPEN_EXTENSION_DOCS", callbackData: docsURI })}></button>`
      : "";
    const iconURI = record.menuIconURI ?? record.blockIconURI;
    const head = attributes({ name, id, colour, secondaryColour, iconURI, showStatusButton });
    return { id, xml: `<category${head}>${docs}${blocks.map((each) => entryXml(each, record)).join("")}</category>` };
  });
}
