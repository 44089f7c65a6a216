import { rootItemOf } from "../items/kinds.ts";
import { findItems } from "../items/walk.ts";
import paper from "../paper.ts";
import { paintingLayer } from "./layers.ts";

interface Drawable {
  draw(context: CanvasRenderingContext2D, param: object): void;
}

/** How the library draws what a layer holds. */
interface DrawnLayer {
  _draw?(context: CanvasRenderingContext2D, param: object): void;
}

/** Items of a layer that are drawn once, and from then on as a picture until the view or they themselves are others. */
class StillPicture {
  private canvas: HTMLCanvasElement | null = null;
  private state = "";
  private items: readonly paper.Item[] = [];

  draw(items: readonly paper.Item[], context: CanvasRenderingContext2D, param: object): void {
    if (items.length === 0) return;
    const { width, height } = context.canvas;
    const transform = context.getTransform();
    // Fonts and images that arrive in the meantime change the version.
    const { _bufferVersion: version } = paper.project as unknown as { _bufferVersion: number };
    const state = [width, height, version, transform].join();
    const isSame = items.length === this.items.length && items.every((item, i) => item === this.items[i]);
    if (!this.canvas || state !== this.state || !isSame) {
      // An offscreen canvas would clip without smooth edges.
      this.canvas = document.createElement("canvas");
      Object.assign(this.canvas, { width, height });
      const own = this.canvas.getContext("2d")!;
      own.setTransform(transform);
      for (const item of items) (item as unknown as Drawable).draw(own, param);
      this.state = state;
      this.items = items;
    }
    context.save();
    context.resetTransform();
    context.drawImage(this.canvas, 0, 0);
    context.restore();
  }
}

/**
 * For the time of a drag that changes nothing but selected items: draws what lies below and above them from pictures, since
 * many shapes take longer than a display frame. Returns how to end it.
 */
export function keepOthersStill(): () => void {
  const layer = paintingLayer();
  const drawn = layer as DrawnLayer;
  // Of a compound path it can be a part, which does not make the whole selected.
  const isMoved = new Set(paper.project.selectedItems.map(rootItemOf));
  // Colours that mix with what is below them need it there.
  if (findItems({ match: ({ blendMode }) => blendMode !== "normal" }).length > 0) return () => {};
  const below = new StillPicture();
  const above = new StillPicture();
  // The picture of the whole layer would be one more to draw.
  layer.buffered = false;
  drawn._draw = (context, param) => {
    const { children } = layer;
    const first = children.findIndex((item) => isMoved.has(item));
    const end = children.findLastIndex((item) => isMoved.has(item)) + 1;
    below.draw(children.slice(0, Math.max(0, first)), context, param);
    for (const item of children.slice(Math.max(0, first), end)) (item as unknown as Drawable).draw(context, param);
    above.draw(children.slice(end), context, param);
  };
  return () => {
    delete drawn._draw;
    layer.buffered = true;
  };
}
