import { type MouseEvent, type PointerEvent, type RefObject, useRef, useState } from "react";
import { isByPointer } from "#widgets/buttons/first-click.ts";
import { clamp, type Point } from "#widgets/geometry.ts";
import { usePointerFollower } from "#widgets/use-pointer-follower.ts";

/** Bounds the places to which monitors can be dragged. */
export const OVERLAY_CLASS = "monitor-overlay";
/** Elements on which no drag starts. */
export const NO_DRAG_CLASS = "no-drag";
/** A press that moves less is a click, in screen pixels. */
const CLICK_DISTANCE = 2;

interface Options {
  disabled: boolean;
  element: RefObject<HTMLElement | null>;
  /** Gets how far the element was moved from its own place, in stage pixels. */
  onStop: (offset: Point) => void;
  /** Screen pixels per stage pixel. */
  scale: number;
}

/** Keeps the element on the stage, from whose corner its own place is counted. */
function bounded(element: HTMLElement, { x, y }: Point, scale: number): Point {
  const bounds = element.closest(`.${OVERLAY_CLASS}`)?.getBoundingClientRect();
  if (!bounds) return { x, y };
  const { offsetLeft: left, offsetTop: top, offsetWidth, offsetHeight } = element;
  return {
    x: clamp(x, -left, bounds.width / scale - offsetWidth - left),
    y: clamp(y, -top, bounds.height / scale - offsetHeight - top),
  };
}

/** Presses on a scroll bar arrive as presses on what it scrolls, and their release never comes. */
function isOnScrollbar({ nativeEvent, target }: PointerEvent): boolean {
  const { clientWidth, scrollHeight, clientHeight } = target as HTMLElement;
  // It stands on the left where texts run from right to left.
  return scrollHeight > clientHeight && (nativeEvent.offsetX < 0 || nativeEvent.offsetX >= clientWidth);
}

/** Moves an element that lies on the scaled stage with the pointer. */
export function useMonitorDrag({ disabled, element, onStop, scale }: Options) {
  const [offset, setOffset] = useState<Point>({ x: 0, y: 0 });
  const [isDragging, setDragging] = useState(false);
  const wasDragged = useRef(false);
  const followPointer = usePointerFollower();

  const handlePointerDown = (event: PointerEvent) => {
    // A second finger, while the first one has it.
    if (isDragging && !event.isPrimary) return;
    wasDragged.current = false;
    const target = event.target as HTMLElement;
    if (disabled || event.button !== 0 || target.closest(`.${NO_DRAG_CLASS}`) || isOnScrollbar(event)) return;
    const { clientX, clientY } = event;
    let shown = offset;
    const handleMove = (move: globalThis.PointerEvent) => {
      const distance = { x: move.clientX - clientX, y: move.clientY - clientY };
      if (!wasDragged.current && Math.hypot(distance.x, distance.y) <= CLICK_DISTANCE) return;
      wasDragged.current = true;
      setDragging(true);
      shown = bounded(element.current!, { x: offset.x + distance.x / scale, y: offset.y + distance.y / scale }, scale);
      setOffset(shown);
    };
    followPointer(event.pointerId, handleMove, ({ type }) => {
      setDragging(false);
      // A finger that scrolls a list begins like a drag.
      if (type === "pointercancel") setOffset(offset);
      else if (wasDragged.current) onStop(shown);
    });
  };

  /** The click at the end of a drag is none. */
  const handleClickCapture = (event: MouseEvent) => {
    if (wasDragged.current && isByPointer(event)) event.stopPropagation();
  };

  return { handleClickCapture, handlePointerDown, isDragging, offset };
}
