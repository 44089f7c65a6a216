import { getSvgSize } from "../../svg/index.ts";
import type { Scene } from "../scene.ts";
import type { PaintPicture } from "../skins/skin.ts";
import type { SVGSkin } from "../skins/svg-skin.ts";
import { Rasters, textureLevel } from "./rasters.ts";
import type { SharedPicture } from "./shared.ts";
import { type OpenDrawing, paintDrawing, paintSlowly } from "./svg-documents.ts";

/** The copy that is left of a document has at most this many pixels, until a finer one is needed. */
const MAX_COPY_PIXELS = 1 << 18;

/** A line of so many characters can take the browser seconds to draw. */
const ENDLESS = 500_000;

const isEndless = (source: string): boolean =>
  source.length > ENDLESS && [...source.matchAll(/\sd\s*=\s*["']([^"']*)/g)].some(([, line]) => line!.length > ENDLESS);

/** What an SVG text shows. */
export class VectorPicture implements SharedPicture<string, SVGSkin> {
  readonly users = new Set<SVGSkin>();
  readonly size: [number, number];
  /** Settles when the picture is there, or surely will not be; never rejects. */
  readonly ready: Promise<void>;
  isReady = false;
  readonly rasters: Rasters;
  readonly #scene: Scene;
  #drawing: OpenDrawing | null = null;
  /** Stands in for the drawing when its document is gone. */
  #copy: ImageBitmap | null = null;
  #copyScale = 0;
  /** The finest scale that was asked for since; the copy is to follow. */
  #wantedScale = 0;
  #isDisposed = false;
  /** It is drawn slowly and never whole, so there is only a copy of it. */
  readonly #isEndless: boolean;

  constructor(
    scene: Scene,
    readonly source: string,
  ) {
    this.#scene = scene;
    this.size = getSvgSize(source);
    this.#isEndless = isEndless(source);
    this.rasters = new Rasters(scene, (scale) => this.#paint(scale));
    this.ready = this.#open().then(() => {
      this.isReady = true;
    });
  }

  async #open(): Promise<void> {
    const { customFonts, svgDocuments } = this.#scene;
    if (this.size[0] === 0 || this.size[1] === 0) return;
    const drawing = await svgDocuments.open(this, customFonts);
    if (drawing && this.#isEndless) await this.#copySlowly(drawing);
    else if (!this.#isDisposed) this.#drawing = drawing;
    if (drawing && drawing !== this.#drawing) svgDocuments.close(drawing, this);
  }

  #fit(canvas: HTMLCanvasElement | OffscreenCanvas, scale: number): void {
    canvas.width = Math.max(1, Math.ceil(this.size[0] * scale));
    canvas.height = Math.max(1, Math.ceil(this.size[1] * scale));
  }

  #paint(scale: number): HTMLCanvasElement | null {
    const { workCanvas, svgDocuments } = this.#scene;
    if (!this.#drawing && !this.#copy) return null;
    this.#fit(workCanvas, scale);
    if (this.#drawing) {
      svgDocuments.use(this.#drawing.document);
      paintDrawing(this.#drawing, this.size, workCanvas);
      return workCanvas;
    }
    if (scale > this.#copyScale) this.#refine(scale);
    const context = workCanvas.getContext("2d", { willReadFrequently: true })!;
    context.drawImage(this.#copy!, 0, 0, workCanvas.width, workCanvas.height);
    return workCanvas;
  }

  /** Until a finer copy is there, the present one is enlarged. */
  async #refine(scale: number): Promise<void> {
    const isUnderWay = this.#wantedScale > 0;
    this.#wantedScale = Math.max(this.#wantedScale, scale);
    if (isUnderWay) return;
    await this.#open();
    const wanted = this.#wantedScale;
    this.#wantedScale = 0;
    if (this.#drawing) this.#makeCopy(this.#drawing, wanted);
    else if (!this.#isEndless) return;
    this.rasters.clear();
    for (const skin of this.users) skin.emit("WasAltered");
  }

  #makeCopy(drawing: OpenDrawing, scale: number): void {
    const canvas = new OffscreenCanvas(1, 1);
    this.#fit(canvas, scale);
    paintDrawing(drawing, this.size, canvas);
    this.#keepCopy(canvas, scale);
  }

  #keepCopy(canvas: OffscreenCanvas, scale: number): void {
    this.#copy?.close();
    this.#copy = canvas.transferToImageBitmap();
    this.#copyScale = scale;
  }

  async #copySlowly(drawing: OpenDrawing): Promise<void> {
    const canvas = new OffscreenCanvas(1, 1);
    const scale = Math.max(this.#wantedScale, this.#shownScale);
    this.#fit(canvas, scale);
    await paintSlowly(drawing, canvas, () => !this.#isDisposed);
    if (!this.#isDisposed) this.#keepCopy(canvas, scale);
  }

  /** What a sprite of the usual size needs. */
  get #shownScale(): number {
    return textureLevel(this.#scene.density, this.size, this.#scene.maxTextureDimension);
  }

  /** Sharp in any size while its document is open. */
  async open(): Promise<PaintPicture | null> {
    if (!this.#drawing && !this.#isEndless) await this.#open();
    const drawing = this.#drawing;
    if (drawing) {
      this.#scene.svgDocuments.use(drawing.document);
      return (canvas) => paintDrawing(drawing, this.size, canvas);
    }
    if (!this.#copy) return null;
    return (canvas) => {
      if (this.#copy) canvas.getContext("2d")!.drawImage(this.#copy, 0, 0, canvas.width, canvas.height);
    };
  }

  letDocumentGo(): void {
    if (!this.#drawing) return;
    if (!this.#copy) {
      const [width, height] = this.size;
      this.#makeCopy(this.#drawing, Math.min(this.#shownScale, Math.sqrt(MAX_COPY_PIXELS / (width * height))));
    }
    this.#drawing = null;
  }

  dispose(): void {
    this.#isDisposed = true;
    if (this.#drawing) this.#scene.svgDocuments.close(this.#drawing, this);
    this.#drawing = null;
    this.#copy?.close();
    this.#copy = null;
    this.rasters.clear();
  }
}
