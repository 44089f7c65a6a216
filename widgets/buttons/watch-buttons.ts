import { isByPointer } from "./first-click.ts";

const BUTTONS = "button, [role=button], [role=menuitem], [role=tab]";

/** Browsers let the keyboard press real buttons only. */
function pressByKey(event: KeyboardEvent): void {
  const element = event.target as Element;
  if (event.defaultPrevented || (event.key !== "Enter" && event.key !== " ")) return;
  if (!(element instanceof HTMLElement) || !element.matches("[role=button], [role=menuitem]")) return;
  if (element instanceof HTMLButtonElement) return;
  event.preventDefault();
  if (!event.repeat) element.click();
}

const isButtonOfPage = (element: Element): boolean => element.matches(BUTTONS) && !element.closest("[role=dialog]");

/** A clicked button would keep the focus, and with it the keys for which a running project waits. */
function giveFocusBack(event: MouseEvent): void {
  const focused = document.activeElement;
  if (isByPointer(event) && focused && isButtonOfPage(focused)) (focused as HTMLElement).blur();
}

/** What a dialog that opens gives the focus back to: no button whose click has opened it, for the same reason. */
export function focusToReturn(): Element | null {
  const focused = document.activeElement;
  return focused && isButtonOfPage(focused) && !focused.matches(":focus-visible") ? null : focused;
}

/** For the focus event of something large: a press on it must not take the keys from a running project. */
export function leaveToKeyboard({ currentTarget, target }: { currentTarget: Element; target: HTMLElement }): void {
  if (target === currentTarget && !target.matches(":focus-visible")) target.blur();
}

/** Makes all that looks like a button behave like one. Returns how to stop it. */
export function watchButtons(): () => void {
  document.addEventListener("keydown", pressByKey);
  document.addEventListener("click", giveFocusBack);
  return () => {
    document.removeEventListener("keydown", pressByKey);
    document.removeEventListener("click", giveFocusBack);
  };
}
