import { addSmallerVersions, createTexture } from "../gl/surface.ts";
import { type Pixels, pixelsOf } from "../pixels.ts";
import type { Scene } from "../scene.ts";

/** The queries look at no finer picture than this many pixels. */
const MAX_QUERY_PIXELS = 1 << 20;

/** Textures that are finer than shown have at most this many. */
const MAX_FINE_PIXELS = 1 << 20;

const powerOfTwoAbove = (scale: number) => 2 ** Math.ceil(Math.log2(scale) - 1e-6);

/** Pixels per stage unit of the texture that shows a picture sharp at a scale. */
export function textureLevel(scale: number, [width, height]: readonly [number, number], maxSide: number): number {
  // Somewhat finer than shown, a picture is sharp also when it is turned or lies between pixels.
  let level = powerOfTwoAbove(Math.max(scale * 1.5, 1 / 64));
  if (width * height * level ** 2 > MAX_FINE_PIXELS) level = powerOfTwoAbove(scale);
  return Math.min(level, maxSide / Math.max(width, height));
}

/** A picture that is drawn anew for each scale. Textures are made for powers of two, when they are first needed. */
export class Rasters {
  readonly #scene: Scene;
  /** Draws with so many pixels per stage unit, filling the canvas; null when there is nothing to draw. */
  readonly #paint: (scale: number) => HTMLCanvasElement | null;
  readonly #textures = new Map<number, WebGLTexture>();
  readonly #pixels = new Map<number, Pixels>();

  constructor(scene: Scene, paint: (scale: number) => HTMLCanvasElement | null) {
    this.#scene = scene;
    this.#paint = paint;
  }

  getTexture(scale: number, size: readonly [number, number]): WebGLTexture | null {
    const { gl, emptyTexture, maxTextureDimension } = this.#scene;
    if (!gl || size[0] === 0 || size[1] === 0 || !(scale > 0)) return emptyTexture;
    const level = textureLevel(scale, size, maxTextureDimension);
    let texture = this.#textures.get(level);
    if (!texture) {
      const canvas = this.#paint(level);
      if (!canvas) return emptyTexture;
      texture = createTexture(gl);
      gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, true);
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, canvas);
      addSmallerVersions(gl);
      this.#textures.set(level, texture);
    }
    return texture;
  }

  /** `scale` is the drawable's size, 1 = 100 %. */
  getPixels(scale: number, [width, height]: readonly [number, number]): Pixels | null {
    if (width === 0 || height === 0) return null;
    const level = Math.min(powerOfTwoAbove(Math.max(scale, 1)), Math.sqrt(MAX_QUERY_PIXELS / (width * height)));
    let pixels = this.#pixels.get(level);
    if (!pixels) {
      const canvas = this.#paint(level);
      if (!canvas) return null;
      const context = canvas.getContext("2d", { willReadFrequently: true })!;
      pixels = pixelsOf(context.getImageData(0, 0, canvas.width, canvas.height));
      this.#pixels.set(level, pixels);
    }
    return pixels;
  }

  /** Forgets what was drawn. */
  clear(): void {
    for (const texture of this.#textures.values()) this.#scene.deleteTexture(texture);
    this.#textures.clear();
    this.#pixels.clear();
  }

  contextLost(): void {
    this.#textures.clear();
  }
}
