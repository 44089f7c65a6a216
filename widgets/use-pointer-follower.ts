import { useEffect, useRef } from "react";

type Handler = (event: PointerEvent) => void;

/**
 * Gives a function that reports a pointer that went down, wherever in the window it goes, until it comes up again or
 * the component is gone.
 */
export function usePointerFollower(): (pointerId: number, onMove: Handler, onEnd: Handler) => void {
  const following = useRef<AbortController>(undefined);
  useEffect(() => () => following.current?.abort(), []);
  return (pointerId, onMove, onEnd) => {
    following.current?.abort();
    const controller = (following.current = new AbortController());
    const listen = (type: "pointermove" | "pointerup" | "pointercancel", handle: Handler) =>
      window.addEventListener(type, (event) => event.pointerId === pointerId && handle(event), {
        signal: controller.signal,
      });
    const handleEnd = (event: PointerEvent) => {
      controller.abort();
      onEnd(event);
    };
    listen("pointermove", onMove);
    listen("pointerup", handleEnd);
    listen("pointercancel", handleEnd);
  };
}
