import { useLayoutEffect, useRef } from "react";
import type { CanvasTheme } from "../../canvas/theme.ts";
import { type ColorInfo, MAGNIFICATION } from "../../session/eye-dropper.ts";
import styles from "./loupe.module.css";

const SIZE = 120;
/** Of the square in the middle, which stands for the pixel under the pointer. */
const PIXEL_SIZE = 5;
const RING_WIDTH = 15;

/** Shows what lies around the pointer, and the colour under it. */
export function EyeDropperLoupe({ colorInfo, theme }: { colorInfo: ColorInfo; theme: CanvasTheme }) {
  const element = useRef<HTMLCanvasElement>(null);
  useLayoutEffect(() => {
    // The image is large, and stays where it is: not in the memory of the graphics card.
    const context = element.current!.getContext("2d", { willReadFrequently: true })!;
    const { x, y, image, color } = colorInfo;
    const [red, green, blue, alpha] = color;
    const middle = SIZE / 2;
    context.fillStyle = "white";
    context.fillRect(0, 0, SIZE, SIZE);
    context.drawImage(image, middle - x * MAGNIFICATION, middle - y * MAGNIFICATION);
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
