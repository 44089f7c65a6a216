import { type PointerEvent, type ReactNode, useRef } from "react";
import { clamp, type Point } from "#widgets/geometry.ts";

interface Props {
  children: ReactNode;
  className?: string;
  position: Point;
  onDrag: (position: Point) => void;
  onStartDrag: () => void;
  onEndDrag: () => void;
}

/** Moves with the pointer inside its parent. The owner keeps the position. */
export function Draggable({ children, className, position, onDrag, onStartDrag, onEndDrag }: Props) {
  const element = useRef<HTMLDivElement>(null);
  /** How far the element may go, and where the pointer took hold of it. */
  const drag = useRef<{ grip: Point; least: Point; most: Point } | null>(null);

  const handlePointerDown = (event: PointerEvent<HTMLDivElement>) => {
    if (event.button !== 0 || (event.target as Element).closest("button, [role=button]")) return;
    const own = element.current!.getBoundingClientRect();
    const parent = element.current!.parentElement!.getBoundingClientRect();
    drag.current = {
      grip: { x: event.clientX - position.x, y: event.clientY - position.y },
      least: { x: position.x + parent.left - own.left, y: position.y + parent.top - own.top },
      most: { x: position.x + parent.right - own.right, y: position.y + parent.bottom - own.bottom },
    };
    element.current!.setPointerCapture(event.pointerId);
    onStartDrag();
  };

  const handlePointerMove = (event: PointerEvent) => {
    if (!drag.current) return;
    const { grip, least, most } = drag.current;
    onDrag({
      x: clamp(event.clientX - grip.x, least.x, most.x),
      y: clamp(event.clientY - grip.y, least.y, most.y),
    });
  };

  const handleRelease = () => {
    if (!drag.current) return;
    drag.current = null;
    onEndDrag();
  };

  return (
    <div
      className={className}
      ref={element}
      style={{ transform: `translate(${position.x}px, ${position.y}px)` }}
      onPointerCancel={handleRelease}
      onPointerDown={handlePointerDown}
      onPointerMove={handlePointerMove}
      onPointerUp={handleRelease}
    >
      {children}
    </div>
  );
}
