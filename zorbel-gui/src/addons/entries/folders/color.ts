/** The same number from 0 to 1 for the same text, spread so that similar texts get other ones. */
function randomOf(text: string): number {
  let state = 0;
  for (let i = 0; i < text.length; i++) state = (31 * state + text.charCodeAt(i)) | 0;
  let value = 0;
  // The first ones of similar seeds are similar.
  for (let round = 0; round < 5; round++) {
    state = (state + 0x6d2b79f5) | 0;
    value = Math.imul(state ^ (state >>> 15), state | 1);
    value ^= value + Math.imul(value ^ (value >>> 7), value | 61);
    value = (value ^ (value >>> 14)) >>> 0;
  }
  return value / 2 ** 32;
}

/** In degrees. */
export const hueOf = (folder: string): number => 360 * randomOf(folder);

const classes = new Map<string, string>();
let sheet: HTMLStyleElement | null = null;

/** Brings the folder's hue to an element. How it is shown stands in the add-on's style sheet. */
export function folderColorClass(folder: string): string {
  let name = classes.get(folder);
  if (!name) {
    name = `za-folders-color-${classes.size}`;
    classes.set(folder, name);
    sheet ??= document.head.appendChild(document.createElement("style"));
    sheet.append(`.${name} { --za-folders-hue: ${hueOf(folder)}; }\n`);
  }
  return name;
}
