import { type BlockMenu, type BlockShadow, blockCatalog } from "../../blocks/catalog.ts";
import { type ArgumentInfo, ArgumentType, BlockType, type ExtensionInfo, type MenuInfo } from "../api.ts";

/** A text with its message id. Arguments stand in it as `[NAME]`. */
export interface Text {
  id: string;
  defaultMessage: string;
}

interface Description {
  name: Text | string;
  /** Paths of a drawing of 24 by 24 in lines. */
  icon: string;
  showStatusButton?: boolean;
  /** By opcode without the extension's id. */
  texts: Readonly<Record<string, Text>>;
  /** Menu -> value -> text, where the value itself is no text for users. */
  menuTexts?: Readonly<Record<string, Readonly<Record<string, Text | string>>>>;
}

const argumentTypes: Readonly<Record<string, string>> = {
  math_number: ArgumentType.NUMBER,
  math_angle: ArgumentType.ANGLE,
  colour_picker: ArgumentType.COLOR,
  note: ArgumentType.NOTE,
};

const blockTypes = {
  command: BlockType.COMMAND,
  reporter: BlockType.REPORTER,
  boolean: BlockType.BOOLEAN,
  hat: BlockType.HAT,
} as const;

const drawing = (paths: string, colour: string): string =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40" viewBox="0 0 24 24" fill="none" stroke="${colour}" stroke-width="2" stroke-linecap="round" stroke-linejoin="round"><path d="${paths}"/></svg>`,
  )}`;

/** What blocks hold for a start, where it is a word. */
const startTexts: Readonly<Record<string, Text>> = {
  hello: { id: "text2speech.hello", defaultMessage: "hello" },
  "Hello!": { id: "microbit.hello", defaultMessage: "Hello!" },
};

/** Messages of the runtime call their English wording `default`. */
const message = (text: Text | string) =>
  typeof text === "string" ? text : { id: text.id, default: text.defaultMessage };

/** A built-in extension's description, from its rows of the block catalogue and its texts. */
export function describe(
  id: string,
  { name, icon, showStatusButton, texts, menuTexts = {} }: Description,
): ExtensionInfo {
  const menus: Record<string, MenuInfo> = {};
  const blocks = Object.entries(blockCatalog)
    .filter(([, { category }]) => category === id)
    .map(([type, entry]) => {
      const opcode = type.slice(id.length + 1);
      const args: Record<string, ArgumentInfo> = {};
      const textOf = (menu: string, value: string) => message(menuTexts[menu]?.[value] ?? value) as string;
      const itemsOf = (menu: string, { values }: BlockMenu) =>
        values.map((value) => ({ text: textOf(menu, value), value }));
      for (const { name: slot, value: defaultValue } of entry.fields) {
        args[slot] = { type: ArgumentType.STRING, defaultValue, menu: slot };
        menus[slot] = { acceptReporters: false, items: itemsOf(slot, entry.menus[slot]!) };
      }
      for (const { name: slot, shadow } of entry.inputs) {
        const { opcode: shadowOpcode, field, value } = shadow as BlockShadow;
        const defaultValue = message(startTexts[value] ?? value);
        const menu = entry.menus[slot];
        args[slot] = { type: argumentTypes[shadowOpcode] ?? ArgumentType.STRING, defaultValue };
        if (!menu) continue;
        args[slot].menu = field;
        menus[field] = { acceptReporters: true, items: itemsOf(field, menu) };
      }
      const text = texts[opcode];
      return {
        opcode,
        blockType: blockTypes[entry.kind],
        text: (text ? message(text) : opcode) as string,
        arguments: args,
        hideFromPalette: entry.hidden,
        isEdgeActivated: entry.edge,
        disableMonitor: !entry.monitor,
      };
    });
  return {
    id,
    name: message(name),
    blockIconURI: drawing(icon, "#ffffff"),
    menuIconURI: drawing(icon, "#0b8e69"),
    showStatusButton,
    blocks,
    menus,
  };
}
