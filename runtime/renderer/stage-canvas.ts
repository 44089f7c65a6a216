import { Emitter } from "../util/emitter.ts";
import type { Box } from "./box.ts";
import { openContext } from "./gl/context.ts";
import type { GL } from "./gl/shaders.ts";

interface StageEvents {
  NativeSizeChanged: [change: { newSize: [width: number, height: number] }];
  UseHighQualityRenderChanged: [isOn: boolean];
}

/** Where the stage is painted: the part of the world that shows, and how many pixels it has on this screen. */
export abstract class StageCanvas extends Emitter<StageEvents> {
  readonly gl: GL | null;
  _xLeft: number;
  _xRight: number;
  _yBottom: number;
  _yTop: number;

  /** Canvas pixels per stage unit. */
  density = 1;
  protected displayedSize: [number, number] = [0, 0];
  #workCanvas: HTMLCanvasElement | null = null;
  /** Matches as long as the display is as dense as it was. */
  #display: MediaQueryList | null = null;

  constructor(
    readonly canvas: HTMLCanvasElement,
    xLeft: number,
    xRight: number,
    yBottom: number,
    yTop: number,
  ) {
    super();
    this._xLeft = xLeft;
    this._xRight = xRight;
    this._yBottom = yBottom;
    this._yTop = yTop;
    this.gl = openContext(canvas);
    canvas.addEventListener("webglcontextlost", this.#handleContextLost);
    canvas.addEventListener("webglcontextrestored", this.#handleContextRestored);
    this.#watchDisplay();
  }

  /** The canvas no longer shows everything as it is. */
  protected abstract altered(): void;
  /** Pictures need more or fewer pixels. */
  protected abstract densityChanged(): void;
  /** Pens draw on pictures as large as the stage. */
  protected abstract fitPens(): void;
  /** All that was on the graphics card is gone. */
  protected abstract contextLost(): void;
  protected abstract contextRestored(): void;
  abstract draw(): void;

  #handleContextLost = (event: Event): void => {
    // Without this the browser never gives the context back.
    event.preventDefault();
    this.contextLost();
  };

  #handleContextRestored = (): void => {
    this.contextRestored();
    this.draw();
  };

  /** On another screen the canvas keeps its size on the page and needs more or fewer pixels. */
  #watchDisplay = (): void => {
    this.#display?.removeEventListener("change", this.#handleDisplayChange);
    this.#display = globalThis.matchMedia?.(`(resolution: ${devicePixelRatio}dppx)`) ?? null;
    this.#display?.addEventListener("change", this.#handleDisplayChange);
  };

  #handleDisplayChange = (): void => {
    this.#watchDisplay();
    this.resize(...this.displayedSize);
  };

  /** In stage units. */
  getNativeSize(): [number, number] {
    return [this._xRight - this._xLeft, this._yTop - this._yBottom];
  }

  protected get stageBox(): Box {
    return { left: this._xLeft, right: this._xRight, top: this._yTop, bottom: this._yBottom };
  }

  setStageBounds(xLeft: number, xRight: number, yBottom: number, yTop: number): void {
    const width = xRight - xLeft;
    const height = yTop - yBottom;
    if (!(width > 0 && height > 0 && Number.isFinite(width) && Number.isFinite(height))) return;
    this._xLeft = xLeft;
    this._xRight = xRight;
    this._yBottom = yBottom;
    this._yTop = yTop;
    this.#measureDensity();
    this.fitPens();
    this.emit("NativeSizeChanged", { newSize: [width, height] });
  }

  /** Takes the size at which the canvas is displayed; the display's density comes on top. */
  resize(width: number, height: number): void {
    if (!(width > 0 && height > 0)) return;
    this.displayedSize = [width, height];
    const pixelRatio = globalThis.devicePixelRatio || 1;
    const columns = Math.max(1, Math.round(width * pixelRatio));
    const rows = Math.max(1, Math.round(height * pixelRatio));
    const { canvas } = this;
    if (canvas.width === columns && canvas.height === rows) return;
    canvas.width = columns;
    canvas.height = rows;
    this.#measureDensity();
    // Setting the size has emptied the canvas.
    this.draw();
  }

  #measureDensity(): void {
    const density = this.canvas.width / (this._xRight - this._xLeft);
    this.altered();
    if (density === this.density) return;
    this.density = density;
    this.densityChanged();
  }

  /** One canvas for all short work on pictures. */
  get workCanvas(): HTMLCanvasElement {
    return (this.#workCanvas ??= document.createElement("canvas"));
  }

  /** The pixels of an image, brought to a size. */
  readImage(image: CanvasImageSource, width: number, height: number): ImageData {
    const canvas = this.workCanvas;
    canvas.width = width;
    canvas.height = height;
    const context = canvas.getContext("2d", { willReadFrequently: true })!;
    context.drawImage(image, 0, 0, width, height);
    return context.getImageData(0, 0, width, height);
  }

  destroy(): void {
    this.#display?.removeEventListener("change", this.#handleDisplayChange);
    this.canvas.removeEventListener("webglcontextlost", this.#handleContextLost);
    this.canvas.removeEventListener("webglcontextrestored", this.#handleContextRestored);
    this.gl?.getExtension("WEBGL_lose_context")?.loseContext();
  }
}
