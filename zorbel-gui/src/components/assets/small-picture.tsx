import { type ComponentProps, useLayoutEffect, useRef } from "react";
import { fromBase64 } from "#runtime/util/base64.ts";

interface Props extends ComponentProps<"img"> {
  /** The larger side of the room that it has. */
  room?: number;
}

/** Drawings take no room in memory that would matter. */
const PIXELS = /^(?:blob:|data:(image\/(?!svg)[a-z-]+);base64,)/;

/**
 * An image of pixels that is shown much smaller than it is, such as a costume on its tile. The web engine keeps the pixels
 * of up to a thousand images for as long as the page lives, and each stroke of a pen makes another one, so it gets small
 * copies.
 */
export function SmallPicture({ alt = "", room = 64, src = "", ...others }: Props) {
  const image = useRef<HTMLImageElement>(null);
  useLayoutEffect(() => {
    let isLatest = true;
    // Past the framework, which may have a whole list to draw before. Until then the last picture stays.
    const show = (address: string) => {
      if (isLatest) image.current!.src = address;
    };
    if (PIXELS.test(src) && typeof createImageBitmap === "function") shrink(src, room).then(show, () => show(src));
    else show(src);
    return () => {
      isLatest = false;
    };
  }, [room, src]);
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
