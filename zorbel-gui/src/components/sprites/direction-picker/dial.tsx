/*
 * Draws a direction as a handle on a circle with a filled slice, and reports a new direction while
 * the handle is dragged. The dial does not keep the direction itself: a drag calls onChange, and
 * the handle moves when the owner passes the new value back. Between renders, refs carry the
 * latest props and the offset of the grab to a recognizer that is made once.
 */
import { useEffect, useRef, useState } from "react";
import { leaveField } from "#widgets/fields/leave-field.ts";
import type { Point } from "#widgets/geometry.ts";
import { accentIcon } from "#widgets/icons/index.ts";
import { ThemedImage } from "#widgets/icons/themed-image.tsx";
import { DragRecognizer } from "../../../lib/drag/drag-recognizer.ts";
import styles from "./dial.module.css";
import faceSvg from "./dial-face.svg?raw";
import handleSvg from "./dial-handle.svg?raw";

const face = accentIcon(faceSvg);
const handle = accentIcon(handleSvg);

const toRadians = (degrees: number) => (degrees * Math.PI) / 180;

/** Direction from one point to another: 0 up, 90 to the right. */
const angleTo = (centre: Point, point: Point): number =>
  (Math.atan2(point.y - centre.y, point.x - centre.x) * 180) / Math.PI + 90;

/** The slice between straight up and the direction. */
function gaugePath(radius: number, direction: number): string {
  // Sine goes with x and cosine with y, as 0 is up and y grows downwards. With radius 56,
  // direction 90 gives the point (112, 56).
  const x = radius + radius * Math.sin(toRadians(direction));
  const y = radius - radius * Math.cos(toRadians(direction));
  // The arc runs back to the top, so its sweep depends on the side. It is always the short arc,
  // which suits directions from -180 to 180.
  return `M ${radius} 0 L ${radius} ${radius} L ${x} ${y} A ${radius} ${radius} 0 0 ${direction < 0 ? 1 : 0} ${radius} 0 Z`;
}

interface Props {
  direction?: number;
  radius?: number;
  onChange: (direction: number) => void;
}

/** Shows a direction, which is turned by dragging the handle. */
export function Dial({ direction = 90, radius = 56, onChange }: Props) {
  const dial = useRef<HTMLDivElement>(null);
  /** Between handle and pointer: wherever the handle is grabbed, the direction does not jump. */
  const offset = useRef<number | null>(null);
  // The recognizer keeps the closures of the first render, so it reads current props from here.
  const latest = useRef({ direction, onChange });
  latest.current = { direction, onChange };

  const [recognizer] = useState(() => {
    const angleAt = (point: Point) => {
      // Measured anew for each point, so the centre stays right if the dial moves during a drag.
      const { left, top, width, height } = dial.current!.getBoundingClientRect();
      return angleTo({ x: left + width / 2, y: top + height / 2 }, point);
    };
    return new DragRecognizer({
      touchDragAngle: 90,
      distanceThreshold: 0,
      onDrag: (current, start) => {
        // Set at the first move and kept until the end. Direction 90 grabbed at 95 gives -5.
        offset.current ??= latest.current.direction - angleAt(start);
        // With that offset a pointer at 120 reports 115. The sum is not wrapped or rounded here.
        latest.current.onChange(angleAt(current) + offset.current);
      },
      onDragEnd: () => {
        offset.current = null;
      },
    });
  });
  useEffect(() => () => recognizer.reset(), [recognizer]);

  const size = 2 * radius;
  return (
    <div className={styles.container} onPointerDownCapture={leaveField}>
      <div className={styles.dial} ref={dial} style={{ width: size, height: size }}>
        <ThemedImage className={styles.face} draggable={false} src={face} />
        <svg aria-hidden="true" className={styles.gauge} height={size} width={size}>
          <path className={styles.gaugePath} d={gaugePath(radius, direction)} />
        </svg>
        <ThemedImage
          className={styles.handle}
          draggable={false}
          src={handle}
          style={{
            top: radius - radius * Math.cos(toRadians(direction)),
            left: radius + radius * Math.sin(toRadians(direction)),
            transform: `translate(-50%, -50%) rotate(${direction}deg)`,
          }}
          onMouseDown={(event) => recognizer.start(event.nativeEvent)}
          onTouchStart={(event) => recognizer.start(event.nativeEvent)}
        />
      </div>
    </div>
  );
}
