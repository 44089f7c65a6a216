import { readTypedNumber } from "#runtime/util/digits.ts";

/** The browser's own fields take the digits of one script alone, and drop the comma of 1,5 unless it is its own as well. */
function typePlain(event: InputEvent): void {
  const { data, isComposing, target } = event;
  if (!data || isComposing || !(target instanceof HTMLInputElement) || target.type !== "number") return;
  const plain = readTypedNumber(data, document.documentElement.lang);
  if (plain === data) return;
  event.preventDefault();
  document.execCommand("insertText", false, plain);
}

/** Lets every keyboard fill in the page's fields for numbers. Returns how to stop it. */
export function watchNumberFields(): () => void {
  document.addEventListener("beforeinput", typePlain);
  return () => document.removeEventListener("beforeinput", typePlain);
}
