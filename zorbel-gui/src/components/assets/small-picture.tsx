import { type ComponentProps, useLayoutEffect, useRef, useSyncExternalStore } from "react";
import {
  copyDrawing,
  copyPixels,
  isDrawing,
  isHeavyDrawing,
  isOfPixels,
  nextTurn,
} from "../../lib/costumes/small-copies.ts";
import { useEditorStore } from "../../lib/store-hooks.ts";

interface Props extends ComponentProps<"img"> {
  /** The larger side of the room that it has. */
  room?: number;
}

/** When the page is zoomed its pixels get finer or coarser, and its size changes with them. */
function followZoom(changed: () => void): () => void {
  window.addEventListener("resize", changed);
  return () => window.removeEventListener("resize", changed);
}
const getPixelRatio = (): number => Math.ceil(devicePixelRatio);

/**
 * An image of pixels that is shown much smaller than it is, such as a costume on its tile. The web engine keeps the pixels
 * of up to a thousand images for as long as the page lives, and each stroke of a pen makes another one, so it gets small
 * copies. So do drawings while the project runs: programs change costumes all the time, and each drawing that is an image of
 * its own slows down the whole page until the web engine clears up, which can take minutes. Those that hold photos always
 * get copies.
 */
export function SmallPicture({ alt = "", room = 64, src = "", ...others }: Props) {
  const image = useRef<HTMLImageElement>(null);
  const order = useRef({ last: 0, shown: 0 });
  const { getState } = useEditorStore();
  const pixels = room * useSyncExternalStore(followZoom, getPixelRatio);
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
    if (isOfPixels(src)) copyPixels(src, pixels).then(show, () => show(src));
    else if (isHeavyDrawing(src)) copyDrawing(src, pixels).then(show, () => show(src));
    else if (isChangedByProgram && isDrawing(src)) {
      nextTurn().then(() => {
        if (place === current.last) copyDrawing(src, pixels).then(show, () => show(src));
      });
    } else show(src);
  }, [getState, pixels, src]);
  return <img {...others} alt={alt} draggable={false} ref={image} />;
}
