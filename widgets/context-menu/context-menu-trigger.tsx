import { type HTMLAttributes, type PointerEvent, type Ref, useEffect, useRef } from "react";
import { hideContextMenus, showContextMenu } from "./open-menu.ts";

interface Props extends HTMLAttributes<HTMLDivElement> {
  [dataAttribute: `data-${string}`]: string | undefined;
  disable?: boolean;
  /** How long a press opens the menu, in milliseconds; -1 for never. */
  holdToDisplay?: number;
  menuId: string;
  ref?: Ref<HTMLDivElement>;
}

/** How far a held pointer may stray, in pixels, before the press counts as a drag. */
const HOLD_TOLERANCE = 5;

/**
 * Runs `onHeld`, which opens a menu, unless the pointer moves on or is released before. A move after it drags what was
 * held, and the menu goes. Gives back how to end the wait.
 */
function waitForHold({ clientX, clientY }: PointerEvent, millis: number, onHeld: () => void): () => void {
  const listeners = new AbortController();
  const options = { capture: true, signal: listeners.signal };
  let isHeld = false;
  const timer = window.setTimeout(() => {
    isHeld = true;
    onHeld();
  }, millis);
  const end = () => {
    window.clearTimeout(timer);
    listeners.abort();
  };
  // On the window: a quick pointer has left the element with its first move.
  window.addEventListener("pointerup", end, options);
  window.addEventListener("pointercancel", end, options);
  window.addEventListener(
    "pointermove",
    (event) => {
      if (Math.hypot(event.clientX - clientX, event.clientY - clientY) <= HOLD_TOLERANCE) return;
      end();
      if (isHeld) hideContextMenus();
    },
    options,
  );
  return end;
}

/** An element whose context menu is the `ContextMenu` with the same id. */
export function ContextMenuTrigger({ disable, holdToDisplay = 1000, menuId, ...attributes }: Props) {
  const endHold = useRef(() => {});
  useEffect(() => () => endHold.current(), []);

  const handlePointerDown = (event: PointerEvent<HTMLDivElement>) => {
    attributes.onPointerDown?.(event);
    endHold.current();
    if (disable || holdToDisplay < 0 || event.button !== 0) return;
    const { clientX: x, clientY: y, currentTarget: trigger } = event;
    endHold.current = waitForHold(event, holdToDisplay, () => showContextMenu({ id: menuId, x, y, trigger }));
  };

  return (
    <div
      {...attributes}
      onContextMenu={(event) => {
        attributes.onContextMenu?.(event);
        endHold.current();
        if (disable) return;
        event.preventDefault();
        event.stopPropagation();
        showContextMenu({ id: menuId, x: event.clientX, y: event.clientY, trigger: event.currentTarget });
      }}
      onPointerDown={handlePointerDown}
    />
  );
}
