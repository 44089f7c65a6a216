import { getSvgSize, SVGRenderer } from "../../svg/index.ts";
import { ScalableSkin } from "./scalable-skin.ts";

export class SVGSkin extends ScalableSkin {
  /** Settles when the latest text is shown; never rejects. */
  ready: Promise<void> = Promise.resolve();
  #text = "";
  #size: [number, number] = [0, 0];
  #picture: SVGRenderer | null = null;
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

  setSVG(text: string, center?: readonly [number, number]): void {
    this.#text = text;
    this.#size = getSvgSize(text);
    this.rotationCenter = center ? [center[0], center[1]] : [this.#size[0] / 2, this.#size[1] / 2];
    this.load();
  }

  /** Also after a change of the custom fonts. */
  load(): void {
    const picture = new SVGRenderer(this._renderer.scratchCanvas);
    const center = this.rotationCenter;
    const loaded = picture.load(this.#text, this._renderer.customFonts).then(
      () => picture,
      () => null,
    );
    const ready: Promise<void> = loaded.then((result) => {
      // A later text has taken over; who waits for this one waits for that one.
      if (this.ready !== ready) return this.ready;
      this.#picture = result;
      this.#pictureCenter = center;
      this.pictureChanged();
    });
    this.ready = ready;
  }

  protected override paint(scale: number): HTMLCanvasElement | null {
    if (!this.#picture) return null;
    this.#picture.draw(scale);
    return this.#picture.canvas;
  }

  override dispose(): void {
    this.ready = Promise.resolve();
    this.#picture = null;
    super.dispose();
  }
}
