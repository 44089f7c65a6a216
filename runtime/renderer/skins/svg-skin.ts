import { getSvgOrigin, getSvgSize } from "../../svg/index.ts";
import type { VectorPicture } from "../pictures/vector-picture.ts";
import type { Pixels } from "../pixels.ts";
import { type PaintPicture, Skin } from "./skin.ts";

export class SVGSkin extends Skin {
  /** Settles when the latest text is shown; never rejects. */
  ready: Promise<void> = Promise.resolve();
  #text = "";
  #size: [number, number] = [0, 0];
  /** What shows now, and what is to show as soon as it is there. */
  #picture: VectorPicture | null = null;
  #nextPicture: VectorPicture | null = null;
  #pictureCenter: [number, number] = [0, 0];

  override get size(): [number, number] {
    return this.#size;
  }

  // While a new picture is loading, the old one stays where it was.
  override get pictureSize(): [number, number] {
    return this.#picture?.size ?? this.#size;
  }

  override get pictureCenter(): [number, number] {
    return this.#picture ? this.#pictureCenter : this.rotationCenter;
  }

  /** Whether custom fonts can matter to it. */
  get namesFonts(): boolean {
    return this.#text.includes("font-family");
  }

  /** The centre counts in the drawing's own coordinates, which need not begin at its corner. */
  setSVG(text: string, center?: readonly [number, number]): void {
    this.#text = text;
    const [width, height] = (this.#size = getSvgSize(text));
    const [x, y] = getSvgOrigin(text);
    this.rotationCenter = center ? [center[0] - x, center[1] - y] : [width / 2, height / 2];
    this.load();
  }

  /** Nobody shall find the picture as it is now: it was drawn with other fonts. */
  forgetPicture(): void {
    if (this.#nextPicture) this._renderer.vectorPictures.forget(this.#nextPicture);
  }

  load(): void {
    const replaced = this.#nextPicture;
    const picture = this._renderer.vectorPictures.take(this.#text, this);
    this.#nextPicture = picture;
    this.#release(replaced);
    if (picture.isReady) {
      this.ready = Promise.resolve();
      this.#show(picture);
      return;
    }
    const ready: Promise<void> = picture.ready.then(() => {
      // A later text has taken over; who waits for this one waits for that one.
      if (this.ready !== ready) return this.ready;
      this.#show(picture);
    });
    this.ready = ready;
  }

  #show(picture: VectorPicture): void {
    const replaced = this.#picture;
    this.#picture = picture;
    this.#pictureCenter = this.rotationCenter;
    this.#release(replaced);
    this.emit("WasAltered");
  }

  #release(picture: VectorPicture | null): void {
    if (!picture || picture === this.#picture || picture === this.#nextPicture) return;
    this._renderer.vectorPictures.release(picture, this);
  }

  override getTexture(scale: number): WebGLTexture | null {
    return this.#picture ? this.#picture.rasters.getTexture(scale, this.#picture.size) : this._renderer.emptyTexture;
  }

  override getPixels(scale: number): Pixels | null {
    return this.#picture?.rasters.getPixels(scale, this.#picture.size) ?? null;
  }

  override async openPicture(): Promise<PaintPicture | null> {
    await this.ready;
    return this.#picture?.open() ?? null;
  }

  override contextLost(): void {
    this.#picture?.rasters.contextLost();
  }

  override dispose(): void {
    this.ready = Promise.resolve();
    const pictures = new Set([this.#picture, this.#nextPicture]);
    this.#picture = this.#nextPicture = null;
    for (const picture of pictures) this.#release(picture);
    super.dispose();
  }
}
