/*
 * Positions a box by its left and top styles, whether it is dragged, placed by the caller or
 * pushed back after a resize. All three go through moveTo, which limits the position and remembers
 * it for the next drag. The box needs a CSS position for which left and top count, and should be
 * in the page when placed, since its size is 0 before.
 */
import { clamp } from "#widgets/geometry.ts";

/** Lets a box be taken by its handle and moved about in the page, and keeps it inside. Returns how to place it. */
export function makeMovable(box: HTMLElement, handle: HTMLElement): (left: number, top: number) => void {
  let place = { left: 0, top: 0 };
  const moveTo = (left: number, top: number) => {
    const { clientHeight, clientWidth } = document.documentElement;
    place = {
      left: clamp(left, 0, clientWidth - 1 - box.offsetWidth),
      top: clamp(top, 0, clientHeight - 1 - box.offsetHeight),
    };
    Object.assign(box.style, { left: `${place.left}px`, top: `${place.top}px` });
  };
  handle.addEventListener("pointerdown", ({ button, clientX, clientY, isPrimary, pointerId }) => {
    if (button !== 0 || !isPrimary) return;
    // Where the box was taken: with the box at 100 and the pointer at 130 the grip is 30, so a
    // pointer at 150 puts the box at 120.
    const grip = { x: clientX - place.left, y: clientY - place.top };
    // One signal removes all window listeners of this drag together.
    const end = new AbortController();
    const { signal } = end;
    window.addEventListener(
      "pointermove",
      (event) => {
        // Another finger.
        if (event.pointerId !== pointerId) return;
        event.preventDefault();
        moveTo(event.clientX - grip.x, event.clientY - grip.y);
      },
      { signal },
    );
    for (const type of ["pointerup", "pointercancel"] as const) {
      window.addEventListener(type, (event) => event.pointerId === pointerId && end.abort(), { signal });
    }
    // A window that loses focus may miss the release, and the box would stick to the pointer.
    window.addEventListener("blur", () => end.abort(), { signal });
  });
  window.addEventListener("resize", () => box.isConnected && moveTo(place.left, place.top));
  return moveTo;
}
