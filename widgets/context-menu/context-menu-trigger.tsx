import { type HTMLAttributes, type PointerEvent, type Ref, useEffect, useRef } from "react";
import { showContextMenu } from "./open-menu.ts";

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

/** An element whose context menu is the `ContextMenu` with the same id. */
export function ContextMenuTrigger({ disable, holdToDisplay = 1000, menuId, ...attributes }: Props) {
  const hold = useRef<{ timer: number; x: number; y: number } | null>(null);

  const endHold = () => {
    if (hold.current) window.clearTimeout(hold.current.timer);
    hold.current = null;
  };
  useEffect(() => () => window.clearTimeout(hold.current?.timer), []);

  const handlePointerDown = (event: PointerEvent<HTMLDivElement>) => {
    attributes.onPointerDown?.(event);
    endHold();
    if (disable || holdToDisplay < 0 || event.button !== 0) return;
    const { clientX: x, clientY: y, currentTarget: trigger } = event;
    const timer = window.setTimeout(() => showContextMenu({ id: menuId, x, y, trigger }), holdToDisplay);
    hold.current = { timer, x, y };
  };

  return (
    <div
      {...attributes}
      onContextMenu={(event) => {
        attributes.onContextMenu?.(event);
        endHold();
        if (disable) return;
        event.preventDefault();
        event.stopPropagation();
        showContextMenu({ id: menuId, x: event.clientX, y: event.clientY, trigger: event.currentTarget });
      }}
      onPointerCancel={endHold}
      onPointerDown={handlePointerDown}
      onPointerMove={(event) => {
        attributes.onPointerMove?.(event);
        if (!hold.current) return;
        const strayed = Math.hypot(event.clientX - hold.current.x, event.clientY - hold.current.y);
        if (strayed > HOLD_TOLERANCE) endHold();
      }}
      onPointerUp={(event) => {
        attributes.onPointerUp?.(event);
        endHold();
      }}
    />
  );
}
