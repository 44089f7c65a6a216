/** Elements laid over the picture of the stage. The container follows the displayed size of the canvas by itself. */
export class Overlay {
  readonly container = document.createElement("div");
  #layers = new Map<HTMLElement, HTMLElement>();
  #observer: ResizeObserver | null = null;

  constructor(
    readonly canvas: HTMLCanvasElement,
    readonly getNativeSize: () => [number, number],
  ) {
    Object.assign(this.container.style, {
      position: "absolute",
      inset: "0 auto auto 0",
      pointerEvents: "none",
      overflow: "hidden",
    });
    if (typeof ResizeObserver === "undefined") return;
    this.#observer = new ResizeObserver(() => this.fit());
    this.#observer.observe(canvas);
  }

  /** Lays an element over the picture, its pixels being those of the stage's own size. */
  add(element: HTMLElement): void {
    const layer = this.#layers.get(element) ?? document.createElement("div");
    Object.assign(layer.style, { position: "absolute", inset: "0 auto auto 0", transformOrigin: "0 0" });
    this.#layers.set(element, layer);
    layer.append(element);
    this.container.append(layer);
    this.fit();
  }

  fit(): void {
    const { clientWidth, clientHeight } = this.canvas;
    this.container.style.width = `${clientWidth}px`;
    this.container.style.height = `${clientHeight}px`;
    const [width, height] = this.getNativeSize();
    for (const [element, layer] of this.#layers) {
      if (element.parentNode !== layer) {
        // Its owner has taken it out of the page.
        layer.remove();
        this.#layers.delete(element);
        continue;
      }
      layer.style.width = `${width}px`;
      layer.style.height = `${height}px`;
      layer.style.transform = `scale(${clientWidth / width}, ${clientHeight / height})`;
    }
  }

  dispose(): void {
    this.#observer?.disconnect();
    this.container.remove();
  }
}
