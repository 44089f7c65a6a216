import { type CustomFont, completeDrawing, loadDrawingLetters, loadSvgImage, SvgSheet } from "../../svg/index.ts";

/**
 * Every SVG document that is alive in a page makes each of its tasks longer, so that hundreds of them slow down all
 * that the page does.
 */
const MAX_ALIVE = 50;
const MAX_LOADING = 2;
/** Drawings that wait at the same time share a document, as many as can be joined in one turn, in milliseconds. */
const MAX_TOGETHER = 16;
const TURN = 8;
/** What an endless drawing may take of the page at a time, in milliseconds. */
const LONG_TURN = 100;
/** Characters from which on a drawing has a document of its own. */
const LARGE = 20_000;

interface DocumentUser {
  readonly source: string;
  readonly size: readonly [number, number];
  /** The document goes; what is needed of it is to be drawn now. */
  letDocumentGo(): void;
}

interface SvgDocument {
  image: HTMLImageElement;
  users: Set<DocumentUser>;
}

/** A drawing in an open document. */
export interface OpenDrawing {
  document: SvgDocument;
  /** Its upper edge in a document that holds several. */
  top: number | null;
}

interface Request {
  user: DocumentUser;
  /** Null when it is no picture. */
  drawing: string | null;
  isLoner: boolean;
  resolve(drawing: OpenDrawing | null): void;
}

/** Opens SVG texts as documents, from which they are drawn, and closes those that were not used for long. */
export class SvgDocuments {
  /** The one used last stands last. */
  readonly #alive = new Set<SvgDocument>();
  #waiting: Request[] = [];
  #loading = 0;

  /** Gives null when the user's source cannot be drawn. */
  async open(user: DocumentUser, fonts: readonly CustomFont[]): Promise<OpenDrawing | null> {
    const letters = loadDrawingLetters(user.source);
    if (letters) await letters;
    return new Promise((resolve) => {
      const drawing = completeDrawing(user.source, fonts);
      this.#waiting.push({ user, drawing, isLoner: (drawing?.length ?? 0) > LARGE, resolve });
      this.#loadNext();
    });
  }

  async #loadNext(): Promise<void> {
    if (this.#loading === MAX_LOADING || this.#waiting.length === 0) return;
    this.#loading++;
    if (!(await this.#loadSheet())) await this.#loadOne();
    this.#loading--;
    this.#loadNext();
  }

  async #loadOne(): Promise<void> {
    const request = this.#waiting.shift();
    if (!request) return;
    const image = request.drawing === null ? null : await loadSvgImage(request.drawing).catch(() => null);
    if (!image) return request.resolve(null);
    const document = { image, users: new Set([request.user]) };
    this.use(document);
    request.resolve({ document, top: null });
  }

  /** Several at once; false when no two of those that wait can share a document. */
  async #loadSheet(): Promise<boolean> {
    const sheet = new SvgSheet();
    const tops = new Map<Request, number>();
    const end = performance.now() + TURN;
    for (const request of this.#waiting.length > 1 ? this.#waiting : []) {
      if (tops.size === MAX_TOGETHER || (tops.size > 1 && performance.now() > end)) break;
      if (request.isLoner) continue;
      const top = request.drawing === null ? null : sheet.add(request.drawing, request.user.size);
      if (top === null) request.isLoner = true;
      else tops.set(request, top);
    }
    if (tops.size < 2) return false;
    this.#waiting = this.#waiting.filter((request) => !tops.has(request));
    const image = await loadSvgImage(sheet.toString()).catch(() => null);
    if (!image) {
      for (const request of tops.keys()) this.#waiting.push({ ...request, isLoner: true });
      return true;
    }
    const document = { image, users: new Set([...tops.keys()].map(({ user }) => user)) };
    this.use(document);
    for (const [request, top] of tops) request.resolve({ document, top });
    return true;
  }

  /** To be called before a drawing of the document is painted for its user. */
  use(document: SvgDocument): void {
    this.#alive.delete(document);
    this.#alive.add(document);
    if (this.#alive.size <= MAX_ALIVE) return;
    const [oldest] = this.#alive;
    this.#alive.delete(oldest!);
    for (const user of oldest!.users) user.letDocumentGo();
  }

  /** The user needs the drawing no longer. */
  close({ document }: OpenDrawing, user: DocumentUser): void {
    document.users.delete(user);
    if (document.users.size === 0) this.#alive.delete(document);
  }
}

/** Fills the canvas with a drawing of this size. */
export function paintDrawing(
  { document, top }: OpenDrawing,
  [width, height]: readonly [number, number],
  canvas: HTMLCanvasElement | OffscreenCanvas,
): void {
  const context = canvas.getContext("2d", { willReadFrequently: true }) as CanvasRenderingContext2D;
  if (top === null) context.drawImage(document.image, 0, 0, canvas.width, canvas.height);
  else context.drawImage(document.image, 0, top, width, height, 0, 0, canvas.width, canvas.height);
}

/** As `paintDrawing`, for endless ones: strip by strip, between which the page gets a turn, as long as they are needed. */
export async function paintSlowly(
  { document }: OpenDrawing,
  canvas: OffscreenCanvas,
  isNeeded: () => boolean,
): Promise<void> {
  const { width, height } = canvas;
  const context = canvas.getContext("2d", { willReadFrequently: true })!;
  let rows = 1;
  for (let top = 0; top < height && isNeeded(); ) {
    const start = performance.now();
    context.save();
    context.beginPath();
    context.rect(0, top, width, rows);
    context.clip();
    context.drawImage(document.image, 0, 0, width, height);
    context.restore();
    // Browsers put off drawing until somebody looks.
    context.getImageData(0, top, 1, 1);
    top += rows;
    if (performance.now() - start < LONG_TURN / 2) rows *= 2;
    else if (performance.now() - start > LONG_TURN) rows = Math.ceil(rows / 2);
    await new Promise((resolve) => setTimeout(resolve));
  }
}
