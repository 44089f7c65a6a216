import { paintDrawing, SvgDocuments } from "#runtime/renderer/pictures/svg-documents.ts";
import { getSvgSize, holdsPhotos } from "#runtime/svg/index.ts";
import { fromBase64 } from "#runtime/util/base64.ts";

const PIXELS = /^(?:blob:|data:(image\/(?!svg)[a-z-]+);base64,)/;
const DRAWING = /^data:image\/svg\+xml;(base64|utf8),/;

/** Whether a small copy can be made of the picture at an address by `copyPixels`. */
export const isOfPixels = (address: string): boolean => PIXELS.test(address) && typeof createImageBitmap === "function";
export const isDrawing = (address: string): boolean => DRAWING.test(address);

const canvas = typeof document === "undefined" ? null : document.createElement("canvas");

/** The address of a copy that fills a room of that many pixels of the screen. */
export async function copyPixels(address: string, room: number): Promise<string> {
  const [start, type] = PIXELS.exec(address)!;
  // Reading the text here is quicker than asking the web engine for what it holds.
  const file = type
    ? new Blob([fromBase64(address.slice(start.length)) as Uint8Array<ArrayBuffer>], { type })
    : await (await fetch(address)).blob();
  const picture = await createImageBitmap(file);
  try {
    const scale = room / Math.max(picture.width, picture.height);
    if (scale >= 1) return address;
    canvas!.width = Math.max(1, Math.round(picture.width * scale));
    canvas!.height = Math.max(1, Math.round(picture.height * scale));
    const context = canvas!.getContext("2d", { willReadFrequently: true })!;
    context.imageSmoothingQuality = "high";
    context.drawImage(picture, 0, 0, canvas!.width, canvas!.height);
    return canvas!.toDataURL();
  } finally {
    picture.close();
  }
}

/** In milliseconds. */
const TURN = 250;

let turn: Promise<void> | null = null;

/** Programs change costumes more often than tiles can follow. */
export function nextTurn(): Promise<void> {
  if (turn) return turn;
  const pause = new Promise((resolve) => setTimeout(resolve, TURN));
  turn = Promise.allSettled([pause, ...underWay]).then(() => {
    turn = null;
  });
  return turn;
}

const underWay = new Set<Promise<unknown>>();

const documents = new SvgDocuments();

export const isHeavyDrawing = (address: string): boolean => holdsPhotos(address) && isDrawing(address);

let waiting: { address: string; room: number; copy: Promise<string> } | null = null;

/** The same of a drawing, once for all places that ask for it at the same time. */
export function copyDrawing(address: string, room: number): Promise<string> {
  if (waiting?.address === address && waiting.room === room) return waiting.copy;
  const copy = makeCopy(address, room).finally(() => {
    if (waiting?.copy === copy) waiting = null;
  });
  waiting = { address, room, copy };
  return copy;
}

/** Many that change at the same time share a document. */
async function makeCopy(address: string, room: number): Promise<string> {
  const [start, coding] = DRAWING.exec(address)!;
  const text = address.slice(start.length);
  const source = coding === "base64" ? new TextDecoder().decode(fromBase64(text)) : decodeURIComponent(text);
  const size = getSvgSize(source);
  const scale = room / Math.max(...size);
  // Shown in its own size, a copy of it would not be sharp on every screen.
  if (!(scale <= 2)) return address;
  const user = { source, size, letDocumentGo() {} };
  const opening = documents.open(user, []);
  underWay.add(opening);
  const drawing = await opening.finally(() => underWay.delete(opening));
  if (!drawing) return address;
  canvas!.width = Math.max(1, Math.round(size[0] * Math.min(1, scale)));
  canvas!.height = Math.max(1, Math.round(size[1] * Math.min(1, scale)));
  paintDrawing(drawing, size, canvas!);
  documents.close(drawing, user);
  return canvas!.toDataURL();
}
