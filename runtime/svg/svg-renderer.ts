import { type CustomFont, loadDrawingLetters } from "./fonts.ts";
import { getSvgSize } from "./root-tag.ts";
import { completeDrawing, loadSvgImage } from "./svg-image.ts";

/** An SVG with its fonts, drawn on a 2D canvas at any scale. */
export class SVGRenderer {
  size: [number, number] = [0, 0];
  #image: HTMLImageElement | null = null;

  constructor(readonly canvas: HTMLCanvasElement = document.createElement("canvas")) {}

  /** Rejects when the text cannot be drawn; the picture loaded before then stays. */
  async load(text: string, customFonts?: readonly CustomFont[]): Promise<void> {
    const size = getSvgSize(text);
    if (size[0] === 0 || size[1] === 0) {
      this.size = size;
      this.#image = null;
      return;
    }
    await loadDrawingLetters(text);
    const drawing = completeDrawing(text, customFonts);
    if (drawing === null) throw new Error("This is not an SVG picture.");
    this.#image = await loadSvgImage(drawing);
    this.size = size;
  }

  /** Sets the canvas to the size times the scale, at least one pixel, and fills it with the picture. */
  draw(scale = 1): void {
    const { canvas } = this;
    canvas.width = Math.max(1, Math.ceil(this.size[0] * scale));
    canvas.height = Math.max(1, Math.ceil(this.size[1] * scale));
    if (!this.#image) return;
    canvas.getContext("2d", { willReadFrequently: true })!.drawImage(this.#image, 0, 0, canvas.width, canvas.height);
  }
}
