import { useLayoutEffect, useRef } from "react";
import type { CanvasTheme } from "../../canvas/theme.ts";
import type { ColorInfo } from "../../session/eye-dropper.ts";
import styles from "./loupe.module.css";

const SIZE = 120;
const MAGNIFICATION = 3;
/** Of the square in the middle, which stands for the pixel under the pointer. */
const PIXEL_SIZE = 5;
const RING_WIDTH = 15;

/** Shows what lies around the pointer, and the colour under it. */
export function EyeDropperLoupe({ colorInfo, theme }: { colorInfo: ColorInfo; theme: CanvasTheme }) {
  const element = useRef<HTMLCanvasElement>(null);
  useLayoutEffect(() => {
    const context = element.current!.getContext("2d")!;
    const { x, y, image, pixelRatio, color } = colorInfo;
    const [red, green, blue, alpha] = color;
    const shown = (SIZE / MAGNIFICATION) * pixelRatio;
    const middle = SIZE / 2;
    context.fillStyle = "white";
    context.fillRect(0, 0, SIZE, SIZE);
    context.imageSmoothingEnabled = false;
    context.drawImage(image, x * pixelRatio - shown / 2, y * pixelRatio - shown / 2, shown, shown, 0, 0, SIZE, SIZE);
    const sampled = `rgba(${red}, ${green}, ${blue}, ${alpha! / 255})`;
    const corner = middle - PIXEL_SIZE / 2;
    context.lineWidth = 1;
    context.strokeStyle = theme === "light" ? "black" : "#888";
    context.fillStyle = sampled;
    context.fillRect(corner, corner, PIXEL_SIZE, PIXEL_SIZE);
    context.strokeRect(corner, corner, PIXEL_SIZE, PIXEL_SIZE);
    context.lineWidth = RING_WIDTH;
    context.strokeStyle = sampled;
    context.beginPath();
    context.arc(middle, middle, middle, 0, 2 * Math.PI);
    context.stroke();
  }, [colorInfo, theme]);
  const transform = `translate(${colorInfo.x - SIZE / 2}px, ${colorInfo.y - SIZE / 2}px)`;
  return <canvas className={styles.eyeDropper} height={SIZE} ref={element} style={{ transform }} width={SIZE} />;
}
