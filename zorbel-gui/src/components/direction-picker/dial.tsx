/*
 * Draws a round dial and turns dragging of its handle into directions in degrees. The component
 * keeps no direction of its own: a drag calls onChange, and the picture turns only when the caller
 * passes the new value back. Listeners are attached once and read the newest props through a ref.
 */
import { useEffect, useRef } from "react";
import { eventClientPoint, type Point } from "../../lib/drag/client-point.ts";
import { accentIcon } from "../icons/index.ts";
import { ThemedImage } from "../themed-image/themed-image.tsx";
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
export function gaugePath(radius: number, direction: number): string {
  // Sine and cosine change places because 0 points up and y grows downwards: with radius 56,
  // direction 90 gives the point 112, 56.
  const x = radius + radius * Math.sin(toRadians(direction));
  const y = radius - radius * Math.cos(toRadians(direction));
  // The arc runs from the direction back to the top, hence clockwise for negative values. It takes
  // the shorter way round, so the slice is right for -180 to 180.
  return `M ${radius} 0 L ${radius} ${radius} L ${x} ${y} A ${radius} ${radius} 0 0 ${direction < 0 ? 1 : 0} ${radius} 0 Z`;
}

interface Props {
  direction?: number;
  radius?: number;
  /**
   * The value is not wrapped: a pointer straight to the left of the centre reads as 270, and the
   * offset of the grab comes on top.
   */
  onChange: (direction: number) => void;
}

/** Shows a direction, which is turned by dragging the handle. */
export function Dial({ direction = 90, radius = 56, onChange }: Props) {
  const dial = useRef<HTMLDivElement>(null);
  const knob = useRef<HTMLImageElement>(null);
  const latest = useRef({ direction, onChange });
  // Renewed in each render; otherwise the listeners, which are attached only once, would go on
  // using the first direction and callback.
  latest.current = { direction, onChange };

  // Native listeners: the framework's ones for touches cannot keep the page from scrolling.
  useEffect(() => {
    const element = knob.current!;
    let offset = 0;
    const angleAt = (event: MouseEvent | TouchEvent) => {
      // Measured anew for each event, so the centre is right even if the page has moved during the
      // drag.
      const { left, top, width, height } = dial.current!.getBoundingClientRect();
      return angleTo({ x: left + width / 2, y: top + height / 2 }, eventClientPoint(event));
    };
    const handleMove = (event: MouseEvent | TouchEvent) => {
      event.preventDefault();
      // Grabbed at 80 while the direction is 90, the offset is 10, so a pointer at 100 gives 110.
      latest.current.onChange(angleAt(event) + offset);
    };
    const handleEnd = () => {
      for (const type of ["mousemove", "touchmove"]) window.removeEventListener(type, handleMove as EventListener);
      for (const type of ["mouseup", "touchend", "touchcancel"]) window.removeEventListener(type, handleEnd);
    };
    const handlePress = (event: MouseEvent | TouchEvent) => {
      // For a touch this also stops the mouse events that browsers send after it, which would
      // start a second drag.
      event.preventDefault();
      // Wherever the handle is grabbed, the direction does not jump.
      offset = latest.current.direction - angleAt(event);
      // Listens on the window, so that the drag goes on when the pointer leaves the handle.
      window.addEventListener("mousemove", handleMove);
      // Browsers may treat touch listeners on the window as passive, and then preventDefault would
      // do nothing.
      window.addEventListener("touchmove", handleMove, { passive: false });
      for (const type of ["mouseup", "touchend", "touchcancel"]) window.addEventListener(type, handleEnd);
    };
    element.addEventListener("mousedown", handlePress);
    element.addEventListener("touchstart", handlePress, { passive: false });
    // Also ends a drag that is still going on, whose listeners on the window would outlive the
    // dial.
    return () => {
      element.removeEventListener("mousedown", handlePress);
      element.removeEventListener("touchstart", handlePress);
      handleEnd();
    };
  }, []);

  const size = 2 * radius;
  return (
    <div className={styles.container}>
      <div className={styles.dial} ref={dial} style={{ width: size, height: size }}>
        <ThemedImage className={styles.face} draggable={false} src={face} />
        <svg aria-hidden="true" className={styles.gauge} height={size} width={size}>
          <path className={styles.gaugePath} d={gaugePath(radius, direction)} />
        </svg>
        <ThemedImage
          className={styles.handle}
          draggable={false}
          ref={knob}
          src={handle}
          style={{
            top: radius - radius * Math.cos(toRadians(direction)),
            left: radius + radius * Math.sin(toRadians(direction)),
            transform: `translate(-50%, -50%) rotate(${direction}deg)`,
          }}
        />
      </div>
    </div>
  );
}
