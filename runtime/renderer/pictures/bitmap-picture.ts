/*
 * Holds one image, or one block of raw pixels, for the skins that show it, and gives it out in
 * three forms: numbers in memory, a texture, and a function that paints it on a canvas. The
 * numbers and the texture are made when they are first asked for and then kept. The source stays
 * at hand, so after a lost context the next `getTexture` simply uploads it again.
 */
import { addSmallerVersions, createTexture } from "../gl/surface.ts";
import { type Pixels, pixelsOf } from "../pixels.ts";
import type { Scene } from "../scene.ts";
import type { BitmapSkin } from "../skins/bitmap-skin.ts";
import { type ImagePixels, type PaintPicture, uploadPixels } from "../skins/skin.ts";
import type { SharedPicture } from "./shared.ts";

/** Images that cannot change after they were handed over: they are kept as they are, and decoded when needed. */
export type FixedImage = HTMLImageElement | ImageBitmap;

/** What an image shows. */
export class BitmapPicture<Source extends FixedImage | ImagePixels = FixedImage>
  implements SharedPicture<Source, BitmapSkin>
{
  readonly users = new Set<BitmapSkin>();
  readonly #scene: Scene;
  readonly #width: number;
  readonly #height: number;
  #pixels: Pixels | null = null;
  #texture: WebGLTexture | null = null;
  #hasMipmap = false;

  constructor(
    scene: Scene,
    readonly source: Source,
  ) {
    this.#scene = scene;
    [this.#width, this.#height] = imageSize(source);
  }

  getPixels(): Pixels {
    const { source } = this;
    this.#pixels ??= pixelsOf(
      "data" in source ? source : this.#scene.readImage(source as FixedImage, this.#width, this.#height),
    );
    return this.#pixels;
  }

  /** A picture that is shown reduced gets smaller versions, lest it flickers. */
  getTexture(isReduced: boolean): WebGLTexture | null {
    const gl = this.#scene.gl!;
    if (!this.#texture) {
      // Enlarged pixels stay crisp.
      this.#texture = createTexture(gl, gl.NEAREST);
      this.#hasMipmap = false;
      this.#upload(gl);
    }
    // Smaller versions are made once per texture, at its first reduced use; a texture made anew
    // starts without them.
    if (isReduced && !this.#hasMipmap) {
      this.#hasMipmap = true;
      gl.bindTexture(gl.TEXTURE_2D, this.#texture);
      addSmallerVersions(gl);
    }
    return this.#texture;
  }

  #upload(gl: WebGLRenderingContext | WebGL2RenderingContext): void {
    const { source } = this;
    const limit = gl.getParameter(gl.MAX_TEXTURE_SIZE) as number;
    // Above 1 when the longer side exceeds the limit: 8192 by 2048 at a limit of 4096 gives 2, and
    // 4096 by 1024 is uploaded.
    const excess = Math.max(this.#width, this.#height) / limit;
    if (excess > 1) {
      const drawable = "data" in source ? canvasOf(source) : (source as FixedImage);
      const [width, height] = [Math.floor(this.#width / excess), Math.floor(this.#height / excess)];
      uploadPixels(gl, this.#scene.readImage(drawable, width, height));
    } else if ("data" in source) {
      uploadPixels(gl, source);
    } else {
      // The context keeps this setting from one upload to the next, so it is set here and not
      // taken for granted.
      gl.pixelStorei(gl.UNPACK_PREMULTIPLY_ALPHA_WEBGL, true);
      gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, source as FixedImage);
    }
  }

  open(): PaintPicture {
    const { source } = this;
    const image = "data" in source ? canvasOf(source) : (source as FixedImage);
    return (canvas) => canvas.getContext("2d")!.drawImage(image, 0, 0, canvas.width, canvas.height);
  }

  contextLost(): void {
    // The textures went with the context, so nothing is deleted here. `#pixels` lies in ordinary
    // memory and stays valid.
    this.#texture = null;
  }

  dispose(): void {
    this.#scene.deleteTexture(this.#texture);
    this.#texture = null;
  }
}

/** In pixels. An image element may be laid out at another size than it has. */
export const imageSize = (image: { width: number; height: number }): [number, number] =>
  "naturalWidth" in image
    ? [(image as HTMLImageElement).naturalWidth, (image as HTMLImageElement).naturalHeight]
    : [image.width, image.height];

function canvasOf({ width, height, data }: ImagePixels): HTMLCanvasElement {
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  canvas.getContext("2d")!.putImageData(new ImageData(new Uint8ClampedArray(data), width, height), 0, 0);
  return canvas;
}
