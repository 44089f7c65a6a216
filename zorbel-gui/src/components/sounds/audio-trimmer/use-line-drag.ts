import { useEffect, useRef } from "react";
import { clamp } from "#widgets/geometry.ts";
import { DragRecognizer } from "../../../lib/drag/drag-recognizer.ts";
import type { Press } from "./trim-line.tsx";

/** Drags a line over an area. Reports places from 0 at its left to 1 at its right. */
export function useLineDrag(onMove: (place: number) => void, onEnd: () => void) {
  const area = useRef<HTMLDivElement>(null);
  const latest = useRef({ onMove, onEnd });
  latest.current = { onMove, onEnd };
  const drag = useRef<{ width: number; from: number }>({ width: 1, from: 0 });
  const recognizer = useRef<DragRecognizer>(undefined);
  recognizer.current ??= new DragRecognizer({
    distanceThreshold: 0,
    touchDragAngle: 90,
    onDrag: (current, start) => {
      const { from, width } = drag.current;
      latest.current.onMove(clamp(from + (current.x - start.x) / width, 0, 1));
    },
    onDragEnd: () => latest.current.onEnd(),
  });
  useEffect(() => () => recognizer.current!.reset(), []);

  /** Begins with the line at this place. */
  const start = (event: Press, from: number) => {
    // Otherwise Ctrl+C would go on meaning the text that is selected elsewhere.
    getSelection()?.empty();
    drag.current = { width: area.current!.getBoundingClientRect().width, from };
    recognizer.current!.start(event.nativeEvent);
  };
  /** The place under the pointer. */
  const placeOf = (event: Press): number => {
    const { left, width } = area.current!.getBoundingClientRect();
    const x = "changedTouches" in event ? event.changedTouches[0]!.clientX : event.clientX;
    return clamp((x - left) / width, 0, 1);
  };
  return { area, placeOf, start };
}
