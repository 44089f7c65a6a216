import { type ComponentProps, useLayoutEffect, useRef } from "react";
import { paintDrawing, SvgDocuments } from "#runtime/renderer/pictures/svg-documents.ts";
import { getSvgSize } from "#runtime/svg/index.ts";
import { fromBase64 } from "#runtime/util/base64.ts";
import { useEditorStore } from "../../lib/store-hooks.ts";

interface Props extends ComponentProps<"img"> {
  /** The larger side of the room that it has. */
  room?: number;
}

/** Drawings take no room in memory that would matter. */
const PIXELS = /^(?:blob:|data:(image\/(?!svg)[a-z-]+);base64,)/;
const DRAWING = /^data:image\/svg\+xml;(base64|utf8),/;

/**
 * An image of pixels that is shown much smaller than it is, such as a costume on its tile. The web engine keeps the pixels
 * of up to a thousand images for as long as the page lives, and each stroke of a pen makes another one, so it gets small
 * copies. So do drawings while the project runs: programs change costumes all the time, and each drawing that is an image of
 * its own slows down the whole page until the web engine clears up, which can take minutes.
 */
export function SmallPicture({ alt = "", room = 64, src = "", ...others }: Props) {
  const image = useRef<HTMLImageElement>(null);
  const order = useRef({ last: 0, shown: 0 });
  const { getState } = useEditorStore();
  useLayoutEffect(() => {
    const { current } = order;
    const place = ++current.last;
    // Past the framework, which may have a whole list to draw before. Until then the last picture stays. One that changes all
    // the time is shown, too, though there is a newer one by then.
    const show = (address: string) => {
      if (place <= current.shown || !image.current) return;
      current.shown = place;
      image.current.src = address;
    };
    const isChangedByProgram = !!image.current!.src && getState().zorbelGui.vmStatus.running;
    if (PIXELS.test(src) && typeof createImageBitmap === "function") shrink(src, room).then(show, () => show(src));
    else if (isChangedByProgram && DRAWING.test(src))
      nextTurn().then(() => {
        if (place === current.last) copyDrawing(src, room).then(show, () => show(src));
      });
    else show(src);
  }, [getState, room, src]);
  return <img {...others} alt={alt} draggable={false} ref={image} />;
}

const canvas = typeof document === "undefined" ? null : document.createElement("canvas");

async function shrink(address: string, room: number): Promise<string> {
  const [start, type] = PIXELS.exec(address)!;
  // Reading the text here is quicker than asking the web engine for what it holds.
  const file = type
    ? new Blob([fromBase64(address.slice(start.length)) as Uint8Array<ArrayBuffer>], { type })
    : await (await fetch(address)).blob();
  const picture = await createImageBitmap(file);
  try {
    const scale = (room * Math.ceil(devicePixelRatio)) / Math.max(picture.width, picture.height);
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
function nextTurn(): Promise<void> {
  if (turn) return turn;
  const pause = new Promise((resolve) => setTimeout(resolve, TURN));
  turn = Promise.allSettled([pause, ...underWay]).then(() => {
    turn = null;
  });
  return turn;
}

const underWay = new Set<Promise<unknown>>();

const documents = new SvgDocuments();

/** Many drawings that change at the same time share a document. */
async function copyDrawing(address: string, room: number): Promise<string> {
  const [start, coding] = DRAWING.exec(address)!;
  const text = address.slice(start.length);
  const source = coding === "base64" ? new TextDecoder().decode(fromBase64(text)) : decodeURIComponent(text);
  const size = getSvgSize(source);
  const scale = (room * Math.ceil(devicePixelRatio)) / Math.max(...size);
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
