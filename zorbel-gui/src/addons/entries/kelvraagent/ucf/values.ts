import { type BlockShadow, catalogEntry } from "#runtime/blocks/catalog.ts";
import type { BlockField } from "#runtime/model/records.ts";
import { stableDataId } from "./names.ts";
import type { FieldMeta, MenuOption } from "./types.ts";

/** The menu under a reporter shows its first choice once that is taken away. */
export const menuShadow = ({ menuOptions, shadow }: FieldMeta): BlockShadow | undefined =>
  shadow && { ...shadow, value: shadow.value || String(menuOptions?.[0]?.value ?? "") };

/** Scripts run by the menu's own words: "all" stops them, "All" does nothing, and "_mouse_" is shown as "mouse-pointer". */
export function menuSpelling(opcode: string, name: string, text: string, options: readonly MenuOption[]): string {
  const isMeant = (word: unknown) => String(word).toLowerCase() === text.toLowerCase();
  const word = catalogEntry(opcode)?.menus[name]?.values.find(isMeant);
  // A sprite may be called like a word that the menu shows.
  if (word !== undefined || options.some(({ value }) => value === text)) return word ?? text;
  // Names stand for themselves, to the letter.
  const shown = options.find((option) => option.text !== option.value && isMeant(option.text));
  return String(shown?.value ?? text);
}

export const isTyped = ({ opcode }: BlockShadow): boolean => /^(text|math_.*)$/.test(opcode);

/** Blocks know only colours with two digits for each part. */
export const longColour = (text: string): string =>
  text.trim().replace(/^#([\da-f])([\da-f])([\da-f])$/i, "#$1$1$2$2$3$3");

/** What lies in a slot for typed values that was left empty. */
export const emptyShadow = (opcode: "text" | "math_number"): BlockShadow => ({
  opcode,
  field: opcode === "text" ? "TEXT" : "NUM",
  value: "",
});

export function dataField(name: string, value: string, type?: string, id?: string): BlockField {
  if (type === undefined) return id ? { name, value, id } : { name, value };
  return { name, value, variableType: type, id: id ?? stableDataId(type, value) };
}

export function decodeBase64Url(text: unknown): string | undefined {
  if (typeof text !== "string") return undefined;
  try {
    const bytes = atob(text.replace(/-/g, "+").replace(/_/g, "/"));
    return new TextDecoder().decode(Uint8Array.from(bytes, (character) => character.charCodeAt(0)));
  } catch {
    return undefined;
  }
}
