import { menuShadows, valueShadowFields } from "#runtime/blocks/catalog.ts";

/** Words that cannot stand alone in front of a dot. */
const reserved = new Set(
  "await break case catch class const continue debugger default delete do else enum export extends false finally for function if implements import in instanceof interface let new null package private protected public return static super switch this throw true try typeof undefined unknown var void while with yield".split(
    " ",
  ),
);

const code = (character: string): string => `$u${character.codePointAt(0)!.toString(16)}$`;

/** Writes a part of an opcode as an identifier: "my-blocks" becomes "my$dash$blocks". */
function escapeName(name: string): string {
  if (name === "") return "$u$";
  const escaped = name.replace(/[^\p{ID_Continue}]/gu, (character) =>
    character === "." ? "$dot$" : character === "-" ? "$dash$" : code(character),
  );
  return /^[\p{ID_Start}$_]/u.test(escaped) ? escaped : code(escaped[0]!) + escaped.slice(1);
}

const unescapeName = (name: string): string =>
  name.replace(/\$(?:dot|dash|u([0-9a-f]*))\$/g, (mark, hex?: string) => {
    if (hex === undefined) return mark === "$dot$" ? "." : "-";
    return hex === "" ? "" : String.fromCodePoint(Number.parseInt(hex, 16));
  });

/** `looks_say` is called as `looks.say`; opcodes without a category stand in the namespace `unknown`. */
export function callName(opcode: string): string {
  const end = opcode.indexOf("_");
  if (end < 0) return `unknown.${escapeName(opcode)}`;
  const category = opcode.slice(0, end);
  const escaped = reserved.has(category) ? code(category[0]!) + category.slice(1) : escapeName(category);
  return `${escaped}.${escapeName(opcode.slice(end + 1))}`;
}

/** The opcode of a call by its name in the text: "looks.say", or an opcode as it stands. */
export function opcodeOfCall(name: string): string {
  const end = name.lastIndexOf(".");
  if (end < 0) return unescapeName(name);
  const category = name.slice(0, end);
  const block = unescapeName(name.slice(end + 1));
  return category === "unknown" ? block : `${unescapeName(category)}_${block}`;
}

/** Hats under which blocks stand in a callback. Those of extensions are written like any other block. */
export const isUcfHatOpcode = (opcode: string): boolean =>
  opcode.startsWith("event_when") || opcode === "control_start_as_clone";

/** Blocks that only ever fill a slot: plain values, menus, pickers. */
export const _isInternalShadowOpcode = (opcode: string): boolean =>
  Object.hasOwn(valueShadowFields, opcode) ||
  Object.hasOwn(menuShadows, opcode) ||
  /^matrix$|^procedures_prototype$|^field_|_menu$|_menu_|_dropdown$/.test(opcode);

const alphabet = "!#%()*+,-./0123456789:;=?@ABCDEFGHIJKLMNOPQRSTUVWXYZ[]^_`abcdefghijklmnopqrstuvwxyz{|}~";

/** The same id for the same text, in every read. */
export function stableUcfId(text: string): string {
  let hash = 2166136261;
  for (let i = 0; i < text.length; i++) {
    const unit = text.charCodeAt(i);
    hash = Math.imul(hash ^ (unit & 255), 16777619);
    hash = Math.imul(hash ^ (unit >>> 8), 16777619);
  }
  let state = hash >>> 0 || 1;
  let id = "";
  for (let i = 0; i < 20; i++) {
    state = (state ^ (state << 13)) >>> 0;
    state = (state ^ (state >>> 17)) >>> 0;
    state = (state ^ (state << 5)) >>> 0;
    id += alphabet[state % alphabet.length];
  }
  return id;
}

const prefixes: Readonly<Record<string, string>> = { list: "list:", broadcast_msg: "broadcast:" };

/** Id of a variable, list or message that a text names; never the name alone, since the monitor of the timer is called "timer". */
export const stableDataId = (type: string, name: string): string => stableUcfId((prefixes[type] ?? "var:") + name);
