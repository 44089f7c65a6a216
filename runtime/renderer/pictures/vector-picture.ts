import { getSvgSize, type SVGRenderer } from "../../svg/index.ts";
import type { Scene } from "../scene.ts";
import type { SVGSkin } from "../skins/svg-skin.ts";
import { Rasters, textureLevel } from "./rasters.ts";
import type { SharedPicture } from "./shared.ts";

/** The copy that is left of a document has at most this many pixels, until a finer one is needed. */
const MAX_COPY_PIXELS = 1 << 18;

/** What an SVG text shows. */
export class VectorPicture implements SharedPicture<string, SVGSkin> {
  readonly users = new Set<SVGSkin>();
  readonly size: [number, number];
  /** Settles when the picture is there, or surely will not be; never rejects. */
  readonly ready: Promise<void>;
  isReady = false;
  readonly rasters: Rasters;
  readonly #scene: Scene;
  #document: SVGRenderer | null = null;
  /** Stands in for the document when that is gone. */
  #copy: ImageBitmap | null = null;
  #copyScale = 0;
  /** The finest scale that was asked for since; the copy is to follow. */
  #wantedScale = 0;
  #isDisposed = false;

  constructor(
    scene: Scene,
    readonly source: string,
  ) {
    this.#scene = scene;
    this.size = getSvgSize(source);
    this.rasters = new Rasters(scene, (scale) => this.#paint(scale));
    this.ready = this.#open().then(() => {
      this.isReady = true;
    });
  }

  async #open(): Promise<void> {
    const { customFonts, scratchCanvas, svgDocuments } = this.#scene;
    if (this.size[0] === 0 || this.size[1] === 0) return;
    const document = await svgDocuments.open(this.source, customFonts, scratchCanvas).catch(() => null);
    if (!document || this.#isDisposed) return;
    this.#document = document;
    svgDocuments.use(this);
  }

  #paint(scale: number): HTMLCanvasElement | null {
    const { scratchCanvas, svgDocuments } = this.#scene;
    if (this.#document) {
      svgDocuments.use(this);
      this.#document.draw(scale);
      return scratchCanvas;
    }
    if (!this.#copy) return null;
    if (scale > this.#copyScale) this.#refine(scale);
    scratchCanvas.width = Math.max(1, Math.ceil(this.size[0] * scale));
    scratchCanvas.height = Math.max(1, Math.ceil(this.size[1] * scale));
    const context = scratchCanvas.getContext("2d", { willReadFrequently: true })!;
    context.drawImage(this.#copy, 0, 0, scratchCanvas.width, scratchCanvas.height);
    return scratchCanvas;
  }

  /** Until a finer copy is there, the present one is enlarged. */
  async #refine(scale: number): Promise<void> {
    const isUnderWay = this.#wantedScale > 0;
    this.#wantedScale = Math.max(this.#wantedScale, scale);
    if (isUnderWay) return;
    await this.#open();
    const wanted = this.#wantedScale;
    this.#wantedScale = 0;
    if (!this.#document) return;
    this.#makeCopy(wanted);
    this.rasters.clear();
    for (const skin of this.users) skin.emit("WasAltered");
  }

  #makeCopy(scale: number): void {
    const { canvas } = this.#document!;
    this.#document!.draw(scale);
    const copy = new OffscreenCanvas(canvas.width, canvas.height);
    copy.getContext("2d", { willReadFrequently: true })!.drawImage(canvas, 0, 0);
    this.#copy?.close();
    this.#copy = copy.transferToImageBitmap();
    this.#copyScale = scale;
  }

  letDocumentGo(): void {
    if (!this.#copy) {
      const [width, height] = this.size;
      const level = textureLevel(this.#scene.density, this.size, this.#scene.maxTextureDimension);
      this.#makeCopy(Math.min(level, Math.sqrt(MAX_COPY_PIXELS / (width * height))));
    }
    this.#document = null;
  }

  dispose(): void {
    this.#isDisposed = true;
    this.#scene.svgDocuments.forget(this);
    this.#document = null;
    this.#copy?.close();
    this.#copy = null;
    this.rasters.clear();
  }
}
