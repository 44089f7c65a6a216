import type { Translate } from "../../api.ts";

/** Keys of more than one character that projects know; all others clear a mapping. */
const namedKeys = new Set([
  "ArrowUp",
  "ArrowDown",
  "ArrowRight",
  "ArrowLeft",
  "Enter",
  "Shift",
  "CapsLock",
  "ScrollLock",
  "Control",
  "Insert",
  "Home",
  "End",
  "PageUp",
  "PageDown",
]);

/** The key that a mapping gets, or null. */
export const toMappedKey = (key: string): string | null => ([...key].length === 1 || namedKeys.has(key) ? key : null);

const texts: Readonly<Record<string, string>> = {
  " ": "key-space",
  ArrowUp: "key-up",
  ArrowDown: "key-down",
  ArrowLeft: "key-left",
  ArrowRight: "key-right",
  Enter: "key-enter",
};

/** What the user reads for a key. */
export function keyToString(key: string, msg: Translate): string {
  if (Object.hasOwn(texts, key)) return msg(texts[key]!);
  return [...key].length === 1 ? key.toUpperCase() : key.replace(/([a-z])([A-Z])/, "$1 $2");
}
