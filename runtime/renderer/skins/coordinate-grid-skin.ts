import type { Renderer } from "../renderer.ts";
import { Skin } from "./skin.ts";

const LABELLED_STEP = 100;
const FINE_STEP = 20;

/** Axes and grid of the stage's coordinates. */
export class CoordinateGridSkin extends Skin {
  checkerStyle = {
    axis: { lineWidth: 1, strokeStyle: "#d8d8d9" },
    label: { fillStyle: "#d8d8d9" },
  };

  #canvas: HTMLCanvasElement | null = document.createElement("canvas");
  #size: [number, number];
  #textureDirty = true;
  #fontSize = 14;

  constructor(id: number, renderer: Renderer) {
    super(id, renderer);
    this.#size = renderer.getNativeSize();
    this.rotationCenter = [this.#size[0] / 2, this.#size[1] / 2];
    renderer.on("NativeSizeChanged", this.#handleNativeSizeChanged);
  }

  #handleNativeSizeChanged = ({ newSize }: { newSize: [number, number] }): void => {
    this.#size = newSize;
    this.rotationCenter = [newSize[0] / 2, newSize[1] / 2];
    this.redraw();
  };

  /** Has the picture drawn anew when it is next shown. */
  redraw(): void {
    this.#textureDirty = true;
    this._renderer.skinWasAltered(this);
  }

  override get size(): [number, number] {
    return this.#size;
  }

  /** Label size in pixels, for the next time that the picture is drawn. */
  set fontSize(pixels: number) {
    this.#fontSize = pixels;
  }

  override getTexture(): WebGLTexture | null {
    if (this.#textureDirty && this.#canvas) {
      this.#textureDirty = false;
      const context = this.#draw(this.#canvas);
      this.uploadTexture(
        this._texture ?? this.createTexture(),
        context.getImageData(0, 0, this.#canvas.width, this.#canvas.height),
      );
    }
    return super.getTexture(1);
  }

  #draw(canvas: HTMLCanvasElement): CanvasRenderingContext2D {
    const [width, height] = this.#size;
    canvas.width = Math.ceil(width);
    canvas.height = Math.ceil(height);
    const context = canvas.getContext("2d", { willReadFrequently: true })!;
    context.translate(...this.rotationCenter);
    context.strokeStyle = this.checkerStyle.axis.strokeStyle;
    context.fillStyle = this.checkerStyle.label.fillStyle;
    context.font = `${this.#fontSize}px sans-serif`;
    context.textAlign = "center";
    context.textBaseline = "top";

    const line = (fromX: number, fromY: number, toX: number, toY: number) => {
      context.beginPath();
      context.moveTo(fromX, fromY);
      context.lineTo(toX, toY);
      context.stroke();
    };
    const vertical = (x: number) => line(x, height, x, -height);
    const horizontal = (y: number) => line(width, y, -width, y);
    const grid = (step: number, labelled: boolean) => {
      for (let d = step; d < width; d += step) {
        for (const x of [d, -d]) {
          vertical(x);
          if (labelled) context.fillText(String(x), x, 0);
        }
      }
      for (let d = step; d < height; d += step) {
        for (const y of [d, -d]) {
          horizontal(y);
          // The canvas grows downwards, the stage upwards.
          if (labelled) context.fillText(String(-y), 0, y);
        }
      }
    };

    const { lineWidth } = this.checkerStyle.axis;
    context.lineWidth = lineWidth * 2;
    horizontal(0);
    vertical(0);
    context.fillText("0", 0, 0);
    context.lineWidth = lineWidth;
    grid(LABELLED_STEP, true);
    context.lineWidth = lineWidth * 0.7;
    grid(FINE_STEP, false);
    return context;
  }

  override contextLost(): void {
    super.contextLost();
    this.#textureDirty = true;
  }

  override dispose(): void {
    this._renderer.off("NativeSizeChanged", this.#handleNativeSizeChanged);
    this.#canvas = null;
    super.dispose();
  }
}
