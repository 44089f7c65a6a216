/*
 * Lets the user draw a rectangle over an SVG drawing until an abort signal ends it. A press adds a
 * rect element, moves of the same pointer resize it, and the release hands its box on in window
 * coordinates. The shared `end` holds the cleanup of the latest drag, so that a new press, a
 * release, a cancel or the signal can each finish it.
 */
import type { ClientBox } from "#block-kit/workspace/blocks-within.ts";
import styles from "./drag-rectangle.module.css";

interface Options {
  /** Ends it. */
  signal: AbortSignal;
  /** Where rectangles are drawn. */
  findSvg: () => SVGElement | null;
  onStart: () => void;
  onDrawn: (box: ClientBox) => void;
}

/** Until the signal comes, presses in a drawing draw rectangles there, and nobody else hears of them. */
export function dragRectangle({ findSvg, onDrawn, onStart, signal }: Options): void {
  const area = findSvg();
  area?.classList.add(styles.area!);
  let end = () => {};
  signal.addEventListener("abort", () => {
    area?.classList.remove(styles.area!);
    end();
  });

  const take = (event: Event) => {
    event.preventDefault();
    // Also holds back listeners on the window itself that were added later, which stopPropagation
    // would not.
    event.stopImmediatePropagation();
  };

  const handlePress = (press: PointerEvent) => {
    // Looked up at each press, since the drawing may have been replaced in the meantime.
    const svg = findSvg();
    if (press.button !== 0 || !press.isPrimary || !svg?.contains(press.target as Node)) return;
    take(press);
    end();
    onStart();
    const rectangle = document.createElementNS("http://www.w3.org/2000/svg", "rect");
    rectangle.classList.add(styles.rectangle!);
    svg.append(rectangle);
    // The box stays in window coordinates, while the rect is placed from the drawing's corner.
    // With that corner at 100, a press at 150 and a move to 120 give a box from 120 to 150, drawn
    // at x 20 with width 30.
    const origin = svg.getBoundingClientRect();
    let moves = 0;
    let box: ClientBox = { left: 0, top: 0, right: 0, bottom: 0 };

    const listening = new AbortController();
    const listen = (type: "pointermove" | "pointerup" | "pointercancel", handle: (event: PointerEvent) => void) =>
      window.addEventListener(
        type,
        (event) => {
          // Another finger neither changes the rectangle nor has its events stopped.
          if (event.pointerId !== press.pointerId) return;
          take(event);
          handle(event);
        },
        { capture: true, signal: listening.signal },
      );
    end = () => {
      listening.abort();
      rectangle.remove();
    };
    listen("pointermove", ({ clientX, clientY }) => {
      moves++;
      box = {
        left: Math.min(press.clientX, clientX),
        top: Math.min(press.clientY, clientY),
        right: Math.max(press.clientX, clientX),
        bottom: Math.max(press.clientY, clientY),
      };
      const place = {
        x: box.left - origin.left,
        y: box.top - origin.top,
        width: box.right - box.left,
        height: box.bottom - box.top,
      };
      for (const [name, value] of Object.entries(place)) rectangle.setAttribute(name, String(value));
    });
    listen("pointerup", () => {
      // Takes the rectangle and the listeners away before the box is handed on.
      end();
      // A click is no rectangle.
      if (moves > 1) onDrawn(box);
    });
    listen("pointercancel", () => end());
  };
  // Before the code area hears of them.
  window.addEventListener("pointerdown", handlePress, { capture: true, signal });
}
