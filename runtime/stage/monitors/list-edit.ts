import type { ListItem } from "./values.ts";

/** The item that the user is changing. */
export interface ListEdit {
  index: number;
  value: ListItem;
  /** Only what the user typed is written back: a script may have changed the item meanwhile. */
  isTyped: boolean;
}

/** "write" goes on with the same item. */
export type ListCommand = "write" | "leave" | "next" | "previous" | "insertAfter" | "insertBefore" | "remove";

interface Result {
  items: readonly ListItem[];
  edit: ListEdit | null;
}

export function editItem(items: readonly ListItem[], index: number): ListEdit | null {
  return index in items ? { index, value: items[index], isTyped: false } : null;
}

/**
 * The same item after a script, or somebody else in a room, has changed the list. Null when it was taken out; an item with
 * another value in its place is taken for the same.
 */
export function followItem(
  edit: ListEdit | null,
  before: readonly ListItem[],
  after: readonly ListItem[],
): ListEdit | null {
  if (!edit || before === after) return edit;
  const { index } = edit;
  const shift = after.length - before.length;
  let same = 0;
  while (same <= index && before[same] === after[same]) same++;
  // Everything up to it is as it was.
  if (same > index) return index in after ? edit : null;
  let rest = before.length;
  while (rest > index && rest + shift > 0 && before[rest - 1] === after[rest - 1 + shift]) rest--;
  // Everything from it on is.
  if (rest === index) return { ...edit, index: index + shift };
  const isTakenOut = rest + shift <= same;
  return isTakenOut || !(index in after) ? null : edit;
}

/** Does with an edit what the list offers. `items` is the list as it is now. */
export function applyEdit(items: readonly ListItem[], edit: ListEdit | null, command: ListCommand): Result {
  // Scripts may have shortened the list; an item that is gone is not written.
  if (!edit || !(edit.index in items)) return { items, edit: null };
  const { index, value, isTyped } = edit;
  if (command === "remove") {
    const left = items.toSpliced(index, 1);
    return { items: left, edit: editItem(left, Math.min(index, left.length - 1)) };
  }
  const written = isTyped ? items.with(index, value) : items;
  const { length } = written;
  switch (command) {
    case "write":
      return { items: written, edit: { ...edit, isTyped: false } };
    case "leave":
      return { items: written, edit: null };
    case "next":
      return { items: written, edit: editItem(written, (index + 1) % length) };
    case "previous":
      return { items: written, edit: editItem(written, (index - 1 + length) % length) };
    case "insertAfter":
    case "insertBefore": {
      const place = command === "insertAfter" ? index + 1 : index;
      const longer = written.toSpliced(place, 0, "");
      return { items: longer, edit: editItem(longer, place) };
    }
  }
}

const keyCommands: Readonly<Record<string, ListCommand>> = {
  Tab: "next",
  "Shift+Tab": "previous",
  ArrowDown: "next",
  ArrowUp: "previous",
  Enter: "insertAfter",
  "Shift+Enter": "insertBefore",
};

/** What a key does in the field of an item; null for those that only type. */
export function commandOfKey({ isComposing, key, shiftKey }: KeyboardEvent): ListCommand | null {
  const name = shiftKey && !key.startsWith("Arrow") ? `Shift+${key}` : key;
  return !isComposing && Object.hasOwn(keyCommands, name) ? keyCommands[name]! : null;
}
