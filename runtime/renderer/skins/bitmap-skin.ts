/*
 * Shows a bitmap, either by a picture shared through the renderer's `bitmapPictures` or by one
 * made from a copy. Images that cannot change are shared; canvases and raw pixels can, so they are
 * copied when set. `setBitmap` leaves at most one of the two pictures in place, and everything
 * that reads asks whichever is there.
 */
import { BitmapPicture, type FixedImage, imageSize } from "../pictures/bitmap-picture.ts";
import type { Pixels } from "../pixels.ts";
import { type ImagePixels, type PaintPicture, Skin } from "./skin.ts";

export type BitmapSource = FixedImage | HTMLCanvasElement | OffscreenCanvas | ImagePixels;

/**
 * The `typeof` comes first because `instanceof` with a name that does not exist would throw.
 */
const isFixed = (image: BitmapSource): image is FixedImage =>
  (typeof HTMLImageElement !== "undefined" && image instanceof HTMLImageElement) ||
  (typeof ImageBitmap !== "undefined" && image instanceof ImageBitmap);

export class BitmapSkin extends Skin {
  /** Of an image that others may show too, or of a copy that is only its own. */
  #shared: BitmapPicture | null = null;
  #own: BitmapPicture<ImagePixels> | null = null;

  setBitmap(image: BitmapSource, resolution: number, center?: readonly [number, number]): void {
    // Zero, negative numbers and NaN all become 1.
    this.resolution = resolution > 0 ? resolution : 1;
    this.textureSize = imageSize(image);
    this.rotationCenter = center ? [center[0], center[1]] : [this.size[0] / 2, this.size[1] / 2];
    const { bitmapPictures } = this._renderer;
    // With a side of 0 there is no picture at all, and the readers give null or the empty texture.
    const isEmpty = this.textureSize.includes(0);
    // Taken before the old one goes, which may be the same.
    const shared = !isEmpty && isFixed(image) ? bitmapPictures.take(image, this) : null;
    // The same image set again keeps its picture. In all other cases the old one goes, also a
    // copy, before `#own` is filled again.
    if (!shared || shared !== this.#shared) this.#dropPicture();
    this.#shared = shared;
    if (!isEmpty && !isFixed(image)) this.#own = new BitmapPicture(this._renderer, this.#copyOf(image));
    this.emit("WasAltered");
  }

  #copyOf(image: Exclude<BitmapSource, FixedImage>): ImagePixels {
    const { width, height } = image;
    // Copied, so that later writes into the caller's array do not show.
    if ("data" in image) return { width, height, data: image.data.slice() };
    return this._renderer.readImage(image, width, height);
  }

  override getPixels(): Pixels | null {
    return (this.#shared ?? this.#own)?.getPixels() ?? null;
  }

  override getTexture(scale: number): WebGLTexture | null {
    const picture = this.#shared ?? this.#own;
    if (!this._renderer.gl || !picture) return this._renderer.emptyTexture;
    // True below half the resolution: for a resolution of 2, at scales under 1.
    return picture.getTexture(scale < this.resolution / 2);
  }

  override async openPicture(): Promise<PaintPicture | null> {
    return (this.#shared ?? this.#own)?.open() ?? null;
  }

  #dropPicture(): void {
    // Others may still show a shared picture, so it is only released in the name of this skin; its
    // own is disposed of.
    if (this.#shared) this._renderer.bitmapPictures.release(this.#shared, this);
    this.#own?.dispose();
    this.#shared = this.#own = null;
  }

  override contextLost(): void {
    (this.#shared ?? this.#own)?.contextLost();
  }

  override dispose(): void {
    this.#dropPicture();
    super.dispose();
  }
}
