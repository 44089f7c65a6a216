import { type CustomFont, inlineSvgFonts } from "./fonts.ts";
import { completeRoot, getSvgSize } from "./root-tag.ts";
import { sanitizeSvg } from "./sanitize.ts";

/**
 * An SVG with its fonts, drawn on a 2D canvas at any scale. The text goes through an image element, where no script
 * runs and nothing is fetched.
 */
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
    // A canvas with embedded HTML on it could not be read back.
    const plain = /<(?:\w+:)?foreignObject/i.test(text) ? sanitizeSvg.sanitizeSvgText(text) : text;
    const complete = completeRoot(plain);
    if (complete === null) throw new Error("This is not an SVG picture.");
    // Half a character, as cutting a text can leave one, has no address.
    const whole = inlineSvgFonts(complete, customFonts).replace(/\p{Surrogate}/gu, "\ufffd");
    const image = new Image();
    await new Promise<void>((resolve, reject) => {
      image.onload = () => resolve();
      image.onerror = () => reject(new Error("This SVG picture cannot be drawn."));
      // For small pictures much faster than the address of a blob, which goes through other processes.
      image.src = `data:image/svg+xml;utf8,${encodeURIComponent(whole)}`;
    });
    this.size = size;
    this.#image = image;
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
