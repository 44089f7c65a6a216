import { useEffect, useRef } from "react";

type Handler = (event: PointerEvent) => void;

/**
 * Gives a function that reports a pointer that went down, wherever in the window it goes, until it comes up again or
 * the component is gone. With `onCancel`, Escape ends it as well, and the drag is not to have happened. Nor is it when
 * the system takes a finger away, whose event may lack its place.
 */
export function usePointerFollower(): (
  pointerId: number,
  onMove: Handler,
  onEnd: Handler,
  onCancel?: () => void,
) => void {
  const following = useRef<AbortController>(undefined);
  useEffect(() => () => following.current?.abort(), []);
  return (pointerId, onMove, onEnd, onCancel) => {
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
    listen("pointercancel", (event) => {
      controller.abort();
      if (onCancel) onCancel();
      else onEnd(event);
    });
    if (!onCancel) return;
    const handleKey = (event: KeyboardEvent) => {
      if (event.key !== "Escape") return;
      // It is meant for nothing else: the stage may be in full screen.
      event.stopPropagation();
      controller.abort();
      onCancel();
    };
    window.addEventListener("keydown", handleKey, { capture: true, signal: controller.signal });
  };
}
