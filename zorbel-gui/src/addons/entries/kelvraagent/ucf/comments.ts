/** What stands in comments for the program, not for the reader of a script. */
const marker =
  "(?:@script\\b|@zorbel-target\\b|(?:blockId|path|targetId|targetName|targetType)\\s*:|This is a virtual Zorbel file)";
const markerStart = new RegExp(`^${marker}`, "i");
// A user's own words that look like such a mark get a backslash, so that they stay words.
const looksLikeMark = new RegExp(`(^|//\\s*)(?=\\\\*${marker})`, "gi");
const maskedMark = new RegExp(`(^|//\\s*)\\\\(?=\\\\*${marker})`, "gi");

export const isUcfMarkerComment = (text: string): boolean => markerStart.test(text);

/** The lines above a block's statement. */
export function commentLines(text: string): string[] {
  // A comment of the language ends at each of these.
  const lines = text.trim().split(/\r\n?|[\n\u2028\u2029]/);
  return lines.map((line) => `// ${line.trimEnd().replace(looksLikeMark, "$1\\")}`.trimEnd());
}

/** The words of one comment of the text, without the blank after its marks. */
export const commentWords = (value: string): string => value.replace(/^ /, "").trimEnd().replace(maskedMark, "$1");

/** A block's id in one word; foreign files have ids with blanks. */
export const idMark = (id: string): string => id.replace(/[\s%]/g, encodeURIComponent);
export const idOfMark = (mark: string): string => mark.replace(/(?:%[0-9A-F]{2})+/g, decodeURIComponent);

const trailingBlockId = /[ \t]*\/\/\s*blockId:\s*\S+\s*$/gim;

/** Takes the ids of blocks off the ends of all lines. */
export const stripBlockIdComments = (text: string): string =>
  text
    .split(/\r\n?|\n/)
    .map((line) => line.replace(trailingBlockId, ""))
    .join("\n")
    .trim();
