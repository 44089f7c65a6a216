/** Each item on a line of its own. */
export const listText = (items: readonly unknown[]): string => items.join("\n");

/** The lines on which an item stands. Fields know one kind of line break. */
const linesOf = (item: unknown): string[] =>
  typeof item === "string" && /[\r\n]/.test(item) ? item.split(/\r\n|\r|\n/) : [listText([item])];

/** How many lines the items take that come before this one. */
export const linesBefore = (items: readonly unknown[], index: number): number =>
  items.slice(0, index).reduce<number>((count, item) => count + linesOf(item).length, 0);

const standAt = (own: readonly string[], lines: readonly string[], start: number): boolean =>
  own.every((line, i) => lines[start + i] === line);

/**
 * The items of a list after its text was edited. Those above and below of what was changed stay as they are: numbers are
 * still numbers, and an item with a line break is still one.
 */
export function editedItems(before: readonly unknown[], text: string): unknown[] {
  const lines = text.split("\n");
  let [first, firstLine] = [0, 0];
  for (; first < before.length; first++) {
    const own = linesOf(before[first]);
    if (!standAt(own, lines, firstLine)) break;
    firstLine += own.length;
  }
  let [last, lastLine] = [before.length, lines.length];
  for (; last > first; last--) {
    const own = linesOf(before[last - 1]);
    const start = lastLine - own.length;
    if (start < firstLine || !standAt(own, lines, start)) break;
    lastLine = start;
  }
  return [...before.slice(0, first), ...lines.slice(firstLine, lastLine), ...before.slice(last)];
}

/** Whether the text of the items has more letters than this. */
export function isLongerThan(items: readonly unknown[], limit: number): boolean {
  let length = items.length - 1;
  for (const item of items) {
    length += typeof item === "string" ? item.length : String(item).length;
    if (length > limit) return true;
  }
  return false;
}
