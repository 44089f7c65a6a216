import { createTexture } from "../gl/surface.ts";
import { type Pixels, pixelsOf } from "../pixels.ts";
import { type ImagePixels, Skin, uploadPixels } from "./skin.ts";

/** Pictures that cannot change after they were handed over: they are kept as they are, and decoded when needed. */
type FixedImage = HTMLImageElement | ImageBitmap;
export type BitmapSource = FixedImage | HTMLCanvasElement | OffscreenCanvas | ImagePixels;

const isFixed = (image: BitmapSource): image is FixedImage =>
  (typeof HTMLImageElement !== "undefined" && image instanceof HTMLImageElement) ||
  (typeof ImageBitmap !== "undefined" && image instanceof ImageBitmap);

export class BitmapSkin extends Skin {
  #image: FixedImage | null = null;
  #copy: ImagePixels | null = null;
  #hasMipmap = false;

  setBitmap(image: BitmapSource, resolution: number, center?: readonly [number, number]): void {
    // An image element may be laid out at another size than it has.
    const width = "naturalWidth" in image ? image.naturalWidth : image.width;
    const height = "naturalHeight" in image ? image.naturalHeight : image.height;
    this.resolution = resolution > 0 ? resolution : 1;
    this.textureSize = [width, height];
    this.rotationCenter = center ? [center[0], center[1]] : [this.size[0] / 2, this.size[1] / 2];
    this.#image = isFixed(image) && width > 0 && height > 0 ? image : null;
    this.#copy = this.#image ? null : this.#copyOf(image as Exclude<BitmapSource, FixedImage>);
    this._pixels = null;
    this.#dropTexture();
    this.emit("WasAltered");
  }

  #copyOf(image: Exclude<BitmapSource, FixedImage>): ImagePixels | null {
    const { width, height } = image;
    if (width === 0 || height === 0) return null;
    if ("data" in image) return { width, height, data: image.data.slice() };
    return this._renderer.readImage(image, width, height);
  }

  override getPixels(): Pixels | null {
    if (!this._pixels) {
      const [width, height] = this.textureSize;
      const image = this.#copy ?? (this.#image && this._renderer.readImage(this.#image, width, height));
      this._pixels = image && pixelsOf(image);
    }
    return this._pixels;
  }

  override getTexture(scale: number): WebGLTexture | null {
    const { gl } = this._renderer;
    if (!gl || !(this.#image || this.#copy)) return this._renderer.emptyTexture;
    if (!this._texture) {
      // Enlarged pixels stay crisp.
      this._texture = createTexture(gl, gl.NEAREST);
      this.#hasMipmap = false;
      this.#upload(gl);
    }
    if (!this.#hasMipmap && scale < this.resolution / 2 && "texStorage2D" in gl) {
      this.#hasMipmap = true;
      gl.bindTexture(gl.TEXTURE_2D, this._texture);
      gl.generateMipmap(gl.TEXTURE_2D);
      gl.texParameteri(gl.TEXTURE_2D, gl.TEXTURE_MIN_FILTER, gl.LINEAR_MIPMAP_LINEAR);
    }
    return this._texture;
  }

  #upload(gl: WebGLRenderingContext | WebGL2RenderingContext): void {
    const [width, height] = this.textureSize;
    const limit = gl.getParameter(gl.MAX_TEXTURE_SIZE) as number;
    const excess = Math.max(width, height) / limit;
    if (excess > 1) {
      const source = this.#image ?? canvasOf(this.#copy!);
      uploadPixels(gl, this._renderer.readImage(source, Math.floor(width / excess), Math.floor(height / excess)));
    } else if (this.#copy) {
      uploadPixels(gl, this.#copy);
    } else {
      gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, true);
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, this.#image!);
    }
  }

  #dropTexture(): void {
    this._renderer.deleteTexture(this._texture);
    this._texture = null;
  }

  override dispose(): void {
    super.dispose();
    this.#image = null;
    this.#copy = null;
  }
}

function canvasOf({ width, height, data }: ImagePixels): HTMLCanvasElement {
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  canvas.getContext("2d")!.putImageData(new ImageData(new Uint8ClampedArray(data), width, height), 0, 0);
  return canvas;
}
