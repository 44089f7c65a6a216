import { type ComponentProps, useEffect, useState } from "react";

interface Props extends ComponentProps<"img"> {
  /** The larger side of the room that it has. */
  room?: number;
}

/**
 * An image of pixels that is shown much smaller than it is, such as a costume on its tile. The web engine keeps the pixels
 * of up to a thousand images for as long as the page lives, and each stroke of a pen makes another one, so it gets small
 * copies. Drawings take no such place and stay as they are.
 */
export function SmallPicture({ alt = "", room = 64, src, ...others }: Props) {
  const [copy, setCopy] = useState<string>();
  const isLarge = !!src && /^(data:image\/(?!svg)|blob:)/.test(src) && typeof createImageBitmap === "function";
  useEffect(() => {
    if (!isLarge) return;
    let isLatest = true;
    const show = (address: string) => isLatest && setCopy(address);
    shrink(src, room).then(show, () => show(src));
    return () => {
      isLatest = false;
    };
  }, [isLarge, room, src]);
  // Until a new copy is there, the last one stays.
  return <img {...others} alt={alt} draggable={false} src={isLarge ? copy : src} />;
}

const canvas = typeof document === "undefined" ? null : document.createElement("canvas");

async function shrink(address: string, room: number): Promise<string> {
  const picture = await createImageBitmap(await (await fetch(address)).blob());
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
