import type { Renderer } from "../renderer/index.ts";
import type { Point } from "./geometry.ts";

/** The picture of a dragged sprite: drawn once, then only moved. It may leave the stage, which the sprite can't. */
export class DragImage {
  readonly #anchor: Point;

  /** At the anchor the picture covers the sprite exactly. */
  constructor(
    readonly canvas: HTMLCanvasElement,
    renderer: Renderer,
    drawableId: number,
    anchor: Point,
  ) {
    this.#anchor = anchor;
    const { imageData, x, y, width, height } = renderer.extractDrawableScreenSpace(drawableId);
    canvas.width = imageData.width;
    canvas.height = imageData.height;
    canvas.getContext("2d")?.putImageData(imageData, 0, 0);
    Object.assign(canvas.style, {
      display: "block",
      left: `${x}px`,
      top: `${y}px`,
      width: `${width}px`,
      height: `${height}px`,
      transform: "",
    });
  }

  moveTo({ x, y }: Point): void {
    this.canvas.style.transform = `translate(${x - this.#anchor.x}px, ${y - this.#anchor.y}px)`;
  }

  clear(): void {
    this.canvas.width = this.canvas.height = 0;
    this.canvas.style.display = "none";
  }
}
