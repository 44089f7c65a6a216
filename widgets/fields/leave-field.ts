import { flushSync } from "react-dom";

/**
 * For presses beside a field on what changes the same value. What was typed counts before what is chosen there, and does
 * not take its place when the field is left later.
 */
export function leaveField({ target }: { target: EventTarget }): void {
  const field = document.activeElement;
  if (field instanceof HTMLInputElement && field !== target) flushSync(() => field.blur());
}
