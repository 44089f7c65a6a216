import { type CustomFont, SVGRenderer } from "../../svg/index.ts";

/**
 * Every SVG document that is alive in a page makes each of its tasks longer, so that hundreds of them slow down all
 * that the page does.
 */
const MAX_ALIVE = 50;
const MAX_LOADING = 8;

interface Owner {
  /** Its document goes; it keeps what it needs of it. */
  letDocumentGo(): void;
}

/** Opens SVG texts as documents, from which they are drawn, and closes those that were not used for long. */
export class SvgDocuments {
  /** The one used last stands last. */
  readonly #alive = new Set<Owner>();
  readonly #waiting: (() => void)[] = [];
  #loading = 0;

  /** The document draws on the canvas. Rejects when the text is no picture. */
  async open(text: string, fonts: readonly CustomFont[], canvas: HTMLCanvasElement): Promise<SVGRenderer> {
    if (this.#loading === MAX_LOADING) await new Promise<void>((resolve) => this.#waiting.push(resolve));
    else this.#loading++;
    const document = new SVGRenderer(canvas);
    try {
      await document.load(text, fonts);
      return document;
    } finally {
      const next = this.#waiting.shift();
      if (next) next();
      else this.#loading--;
    }
  }

  /** The owner's document was opened, or drawn from. */
  use(owner: Owner): void {
    this.#alive.delete(owner);
    this.#alive.add(owner);
    if (this.#alive.size <= MAX_ALIVE) return;
    const [oldest] = this.#alive;
    this.#alive.delete(oldest!);
    oldest!.letDocumentGo();
  }

  forget(owner: Owner): void {
    this.#alive.delete(owner);
  }
}
