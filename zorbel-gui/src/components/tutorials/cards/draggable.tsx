/*
 * Turns a press and the moves after it into positions for the owner. The limits are measured once
 * at the press, and the element moves only when the owner passes the new `position` back.
 */
import { type PointerEvent, type ReactNode, useRef } from "react";
import { clamp, type Point } from "#widgets/geometry.ts";
import { usePointerFollower } from "#widgets/use-pointer-follower.ts";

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
  const followPointer = usePointerFollower();

  const handlePointerDown = (event: PointerEvent<HTMLDivElement>) => {
    // Presses on buttons are left alone so that they remain clicks; further fingers and other
    // mouse buttons start nothing.
    if (event.button !== 0 || !event.isPrimary || (event.target as Element).closest("button, [role=button]")) return;
    const own = element.current!.getBoundingClientRect();
    const parent = element.current!.parentElement!.getBoundingClientRect();
    // Keeps the held spot under the pointer: pressed at 700 with a position of 692, the grip is 8,
    // and a move to 720 gives 712.
    const grip = { x: event.clientX - position.x, y: event.clientY - position.y };
    // Positions are offsets, not window coordinates, so the limits add the distance between the
    // edges: 692 + (-400) - 292 = 0.
    const least = { x: position.x + parent.left - own.left, y: position.y + parent.top - own.top };
    const most = { x: position.x + parent.right - own.right, y: position.y + parent.bottom - own.bottom };
    const handleMove = ({ clientX, clientY }: globalThis.PointerEvent) =>
      onDrag({ x: clamp(clientX - grip.x, least.x, most.x), y: clamp(clientY - grip.y, least.y, most.y) });
    onStartDrag();
    followPointer(event.pointerId, handleMove, onEndDrag);
  };

  return (
    <div
      className={className}
      ref={element}
      style={{ transform: `translate(${position.x}px, ${position.y}px)` }}
      onPointerDown={handlePointerDown}
    >
      {children}
    </div>
  );
}
