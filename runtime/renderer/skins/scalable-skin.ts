import { createTexture } from "../gl/surface.ts";
import { type Pixels, pixelsOf } from "../pixels.ts";
import { Skin } from "./skin.ts";

/** The queries look at no finer picture than this many pixels. */
const MAX_QUERY_PIXELS = 1 << 20;

/** Textures that are finer than shown have at most this many. */
const MAX_FINE_PIXELS = 1 << 20;

const powerOfTwoAbove = (scale: number) => 2 ** Math.ceil(Math.log2(scale) - 1e-6);

/** A picture that can be drawn sharp at every scale. Textures are made for powers of two, when they are first needed. */
export abstract class ScalableSkin extends Skin {
  #textures = new Map<number, WebGLTexture>();
  #pixels = new Map<number, Pixels>();

  /** Draws the picture with `scale` pixels per stage unit, filling the canvas; null when there is nothing to draw. */
  protected abstract paint(scale: number): HTMLCanvasElement | null;

  /** Forgets what was drawn. */
  protected pictureChanged(): void {
    for (const texture of this.#textures.values()) this._renderer.deleteTexture(texture);
    this.#textures.clear();
    this.#pixels.clear();
    this.emit("WasAltered");
  }

  override getTexture(scale: number): WebGLTexture | null {
    const { gl, emptyTexture, maxTextureDimension } = this._renderer;
    const [width, height] = this.pictureSize;
    if (!gl || width === 0 || height === 0 || !(scale > 0)) return emptyTexture;
    // Somewhat finer than shown, a picture is sharp also when it is turned or lies between pixels.
    let level = powerOfTwoAbove(Math.max(scale * 1.5, 1 / 64));
    if (width * height * level ** 2 > MAX_FINE_PIXELS) level = powerOfTwoAbove(scale);
    level = Math.min(level, maxTextureDimension / Math.max(width, height));
    let texture = this.#textures.get(level);
    if (!texture) {
      const canvas = this.paint(level);
      if (!canvas) return emptyTexture;
      texture = createTexture(gl);
      gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, true);
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, canvas);
      this.#textures.set(level, texture);
    }
    return texture;
  }

  override getPixels(scale: number): Pixels | null {
    const [width, height] = this.pictureSize;
    if (width === 0 || height === 0) return null;
    const level = Math.min(powerOfTwoAbove(Math.max(scale, 1)), Math.sqrt(MAX_QUERY_PIXELS / (width * height)));
    let pixels = this.#pixels.get(level);
    if (!pixels) {
      const canvas = this.paint(level);
      if (!canvas) return null;
      const context = canvas.getContext("2d", { willReadFrequently: true })!;
      pixels = pixelsOf(context.getImageData(0, 0, canvas.width, canvas.height));
      this.#pixels.set(level, pixels);
    }
    return pixels;
  }

  override contextLost(): void {
    this.#textures.clear();
  }

  override dispose(): void {
    for (const texture of this.#textures.values()) this._renderer.deleteTexture(texture);
    this.#textures.clear();
    this.#pixels.clear();
    super.dispose();
  }
}
