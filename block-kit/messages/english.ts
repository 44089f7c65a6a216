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

/** Values whose text callers look up under a name of its own. */
const ownKeys: Readonly<Record<string, string>> = {
  _stage_: "SENSING_OF_STAGE",
  "x position": "SENSING_OF_XPOSITION",
  "y position": "SENSING_OF_YPOSITION",
  direction: "SENSING_OF_DIRECTION",
  "costume #": "SENSING_OF_COSTUMENUMBER",
  "costume name": "SENSING_OF_COSTUMENAME",
  size: "SENSING_OF_SIZE",
  volume: "SENSING_OF_VOLUME",
  "backdrop #": "SENSING_OF_BACKDROPNUMBER",
  "backdrop name": "SENSING_OF_BACKDROPNAME",
};

/** The text of a stored menu value; names and digits are their own text. */
export const menuText = (texts: Readonly<Record<string, string>>, slot: string, value: string): string =>
  texts[`MENU_${keyOf(slot)}_${keyOf(value)}`] ?? texts[ownKeys[value] ?? ""] ?? texts[`MENU_${keyOf(value)}`] ?? value;
