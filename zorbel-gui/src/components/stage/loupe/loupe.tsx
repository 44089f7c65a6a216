import { useLayoutEffect, useRef } from "react";
import styles from "./loupe.module.css";

/** A point of the canvas, its colour, and the pixels around it. */
export interface ColorInfo {
  x: number;
  y: number;
  color: { r: number; g: number; b: number };
  data: Uint8ClampedArray;
  height: number;
  width: number;
}

/** Displayed pixels per pixel of the stage. */
const ZOOM = 5;
/** Pixels of the stage from one side of the loupe to the other; odd, so that one is the middle. */
const SHOWN = 21;
const DIAMETER = SHOWN * ZOOM;

/** Magnifies what is under the pointer, in whose place it stands. Its rim has the colour that would be picked. */
export function Loupe({ colorInfo }: { colorInfo: ColorInfo }) {
  const canvas = useRef<HTMLCanvasElement>(null);
  const { x, y, color } = colorInfo;

  useLayoutEffect(() => {
    const context = canvas.current?.getContext("2d");
    if (!context) return;
    const { data, width, height } = colorInfo;
    const image = new ImageData(width, height);
    image.data.set(data);
    context.putImageData(image, -(width - SHOWN) / 2, -(height - SHOWN) / 2);
  }, [colorInfo]);

  return (
    <div
      className={styles.colorPicker}
      style={{ width: DIAMETER, height: DIAMETER, left: x - DIAMETER / 2, top: y - DIAMETER / 2 }}
    >
      <canvas className={styles.pixels} height={SHOWN} ref={canvas} width={SHOWN} />
      <div className={styles.rim} style={{ borderColor: `rgb(${color.r}, ${color.g}, ${color.b})` }} />
      <div className={styles.middle} style={{ width: ZOOM, height: ZOOM }} />
    </div>
  );
}
