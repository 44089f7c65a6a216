/** What systems take as a double click, in milliseconds and pixels. */
const TIME = 500;
const DISTANCE = 5;

const MENU_ENTRY = "[role^=menuitem]";

const parts = ["pointerdown", "mousedown", "pointerup", "mouseup", "click", "dblclick"] as const;

/**
 * Many people double-click everything. Where the first click opens or closes a dialog, takes its own button out of one or
 * closes the menu that it chose from, something else lies under the pointer then, which the second one was not meant for:
 * the next row's "Delete", say. `topmost` tells which dialog takes the clicks, if any.
 */
export function dropStrayClicks(topmost: () => unknown): void {
  let first = { x: 0, y: 0, time: Number.NEGATIVE_INFINITY, dialog: topmost(), pressed: null as Element | null };
  let isStray = false;
  const handle = (event: MouseEvent) => {
    const { clientX: x, clientY: y, timeStamp: time } = event;
    if (event.type === "pointerdown") {
      const isSecond = time - first.time < TIME && Math.hypot(x - first.x, y - first.y) < DISTANCE;
      const dialog = topmost();
      const hasGone =
        first.pressed?.isConnected === false && (dialog !== undefined || first.pressed.matches(MENU_ENTRY));
      isStray = isSecond && (first.dialog !== dialog || hasGone);
      const pressed = event.target instanceof Element ? event.target.closest(`button, ${MENU_ENTRY}`) : null;
      if (!isStray) first = { x, y, time, dialog, pressed };
    }
    // The clicks of keys and scripts have no press.
    if (!isStray || (event.type === "click" && event.detail === 0)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  for (const part of parts) window.addEventListener(part, handle, true);
}
