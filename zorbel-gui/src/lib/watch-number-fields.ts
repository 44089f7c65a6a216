import { withPlainDigits } from "#runtime/util/digits.ts";

/** The browser's own fields take the digits of one script alone, and seem dead to a keyboard for another. */
function typePlain(event: InputEvent): void {
  const { data, isComposing, target } = event;
  if (!data || isComposing || !(target instanceof HTMLInputElement) || target.type !== "number") return;
  const plain = withPlainDigits(data);
  if (plain === data) return;
  event.preventDefault();
  document.execCommand("insertText", false, plain);
}

/** Lets every keyboard fill in the page's fields for numbers. Returns how to stop it. */
export function watchNumberFields(): () => void {
  document.addEventListener("beforeinput", typePlain);
  return () => document.removeEventListener("beforeinput", typePlain);
}
