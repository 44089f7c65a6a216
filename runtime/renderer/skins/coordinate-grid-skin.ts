/*
 * Paints the stage's axes, grid lines and labels on a 2D canvas and serves the result as a
 * texture. A new native size or a call of redraw only marks the picture as stale; painting and
 * uploading wait until getTexture is next called. Size and centre follow the renderer's native
 * size, first in the constructor and then through its event, so stage point (0, 0) lies in the
 * middle of the canvas.
 */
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

  private _canvas: HTMLCanvasElement | null = document.createElement("canvas");
  private _size: [number, number];
  private _textureDirty = true;
  private _fontSize = 14;

  constructor(id: number, renderer: Renderer) {
    super(id, renderer);
    this._size = renderer.getNativeSize();
    this.rotationCenter = [this._size[0] / 2, this._size[1] / 2];
    renderer.on("NativeSizeChanged", this.#handleNativeSizeChanged);
  }

  /**
   * An arrow function in a field keeps `this`, and gives `on` and `off` the same function, without
   * which dispose could not unsubscribe it.
   */
  #handleNativeSizeChanged = ({ newSize }: { newSize: [number, number] }): void => {
    this._size = newSize;
    this.rotationCenter = [newSize[0] / 2, newSize[1] / 2];
    this.redraw();
  };

  /** Has the picture drawn anew when it is next shown. */
  redraw(): void {
    this._textureDirty = true;
    this._renderer.skinWasAltered(this);
  }

  override get size(): [number, number] {
    return this._size;
  }

  /** Label size in pixels, for the next time that the picture is drawn. */
  set fontSize(pixels: number) {
    this._fontSize = pixels;
  }

  override getTexture(): WebGLTexture | null {
    if (this._textureDirty && this._canvas) {
      this._textureDirty = false;
      const ctx = this.#draw(this._canvas);
      // The first upload stores the new texture in _texture, and later ones fill it again. After a
      // lost context _texture is null, so another is made.
      this.uploadTexture(
        this._texture ?? this.createTexture(),
        ctx.getImageData(0, 0, this._canvas.width, this._canvas.height),
      );
    }
    return super.getTexture(1);
  }

  #draw(canvas: HTMLCanvasElement): CanvasRenderingContext2D {
    const [width, height] = this._size;
    // Setting the width also resets the context's state, so the translation below starts from zero
    // at each drawing and does not add up.
    canvas.width = Math.ceil(width);
    canvas.height = Math.ceil(height);
    const ctx = canvas.getContext("2d", { willReadFrequently: true })!;
    ctx.translate(...this.rotationCenter);
    ctx.strokeStyle = this.checkerStyle.axis.strokeStyle;
    ctx.fillStyle = this.checkerStyle.label.fillStyle;
    ctx.font = `${this._fontSize}px sans-serif`;
    ctx.textAlign = "center";
    ctx.textBaseline = "top";

    const line = (fromX: number, fromY: number, toX: number, toY: number) => {
      ctx.beginPath();
      ctx.moveTo(fromX, fromY);
      ctx.lineTo(toX, toY);
      ctx.stroke();
    };
    const vertical = (x: number) => line(x, height, x, -height);
    const horizontal = (y: number) => line(width, y, -width, y);
    const grid = (step: number, labelled: boolean) => {
      // Starts at one step because the axes are drawn apart. At a width of 480 the labelled lines
      // run to 400, but those beyond 240 fall outside the canvas and are clipped.
      for (let d = step; d < width; d += step) {
        for (const x of [d, -d]) {
          vertical(x);
          if (labelled) ctx.fillText(String(x), x, 0);
        }
      }
      for (let d = step; d < height; d += step) {
        for (const y of [d, -d]) {
          horizontal(y);
          // The canvas grows downwards, the stage upwards.
          if (labelled) ctx.fillText(String(-y), 0, y);
        }
      }
    };

    const { lineWidth } = this.checkerStyle.axis;
    ctx.lineWidth = lineWidth * 2;
    horizontal(0);
    vertical(0);
    ctx.fillText("0", 0, 0);
    ctx.lineWidth = lineWidth;
    grid(LABELLED_STEP, true);
    ctx.lineWidth = lineWidth * 0.7;
    grid(FINE_STEP, false);
    return ctx;
  }

  override contextLost(): void {
    super.contextLost();
    // The canvas outlives the context but the texture does not, so the next getTexture has to
    // upload again.
    this._textureDirty = true;
  }

  override dispose(): void {
    this._renderer.off("NativeSizeChanged", this.#handleNativeSizeChanged);
    // Without a canvas getTexture draws nothing more, even while the picture is marked as stale.
    this._canvas = null;
    super.dispose();
  }
}
