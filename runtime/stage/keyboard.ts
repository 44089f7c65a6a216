import type { VirtualMachine } from "../vm.ts";

/** Keys with which the browser would scroll, go back or search: space, arrows, backspace, quote and slash. */
const BROWSER_KEYS = new Set([32, 37, 38, 39, 40, 8, 222, 191]);

const isOnPage = ({ target }: KeyboardEvent) => target === document || target === document.body;

/** With these the user edits scripts: backspace, escape and delete. */
const CODE_KEYS = new Set([8, 27, 46]);

/**
 * The last block that was pressed has the focus. Whoever has just built a script tries it with the next key, but not in a
 * dialog over the project.
 */
const triesScript = ({ ctrlKey, keyCode, metaKey, target }: KeyboardEvent) =>
  target instanceof SVGElement &&
  !target.closest('[aria-modal="true"]') &&
  !ctrlKey &&
  !metaKey &&
  !CODE_KEYS.has(keyCode);

// Dead keys have no name of their own.
const keyName = (event: KeyboardEvent) => (event.key && event.key !== "Dead" ? event.key : event.keyCode);

/** Keys go to the project only while no field and no button has the focus. */
function postKeyDown(vm: VirtualMachine, event: KeyboardEvent): void {
  if (!isOnPage(event) && !triesScript(event)) return;
  vm.postIOData("keyboard", { key: keyName(event), keyCode: event.keyCode, isDown: true });
  if (BROWSER_KEYS.has(event.keyCode)) event.preventDefault();
}

/**
 * A release always counts: the focus may have moved since the key went down. Its default action stays, since a
 * focused button acts when the space key comes up.
 */
function postKeyUp(vm: VirtualMachine, event: KeyboardEvent): void {
  vm.postIOData("keyboard", { key: keyName(event), keyCode: event.keyCode, isDown: false });
}

/** Gives the project the keys that are pressed on the page, until the function that comes back is called. */
export function attachKeyboard(vm: VirtualMachine): () => void {
  const ending = new AbortController();
  const { signal } = ending;
  document.addEventListener("keydown", (event) => postKeyDown(vm, event), { signal });
  document.addEventListener("keyup", (event) => postKeyUp(vm, event), { signal });
  // The window that has the focus from now on hears of the releases.
  window.addEventListener("blur", () => vm.runtime.ioDevices.keyboard.releaseAll(), { signal });
  return () => ending.abort();
}
