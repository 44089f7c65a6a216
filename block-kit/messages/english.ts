import texts from "./en.json";

/**
 * A block's text is called as its opcode in capitals. Placeholders count the block's picture first, then its fields,
 * then its value inputs, each in the catalogue's order; mouths have none.
 *
 * An entry of a menu is called "MENU_" and its stored value in capitals, everything but letters and digits as "_". With
 * the slot's name in front ("MENU_TOWARDS__RANDOM_") it wins over the plain one.
 *
 * What the palette's blocks hold for a start is called "TEXT_" and that text, likewise.
 */
export const english: Readonly<Record<string, string>> = texts;

/** A stored value as it stands in the names of texts. */
export const keyOf = (value: string): string => value.toUpperCase().replace(/[^A-Z0-9]/g, "_");
