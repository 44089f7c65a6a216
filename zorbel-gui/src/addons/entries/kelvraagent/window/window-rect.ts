import { clamp, type Size } from "#widgets/geometry.ts";

/** Place and size of the agent's window, in pixels from the page's upper left corner. */
export interface WindowRect {
  width: number;
  height: number;
  translateX: number;
  translateY: number;
}

interface PageBox {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

export const defaultWindowRect: WindowRect = { width: 800, height: 600, translateX: 100, translateY: 50 };
export const smallestWindow: Size = { width: 400, height: 300 };

export const centred = (rect: WindowRect, page: Size): WindowRect => ({
  ...rect,
  translateX: (page.width - rect.width) / 2,
  translateY: (page.height - rect.height) / 2,
});

/** Whether a window hides something of what stands in a box of the page. */
export const liesOver = ({ height, translateX: x, translateY: y, width }: WindowRect, box: PageBox | null): boolean =>
  box !== null && x < box.right && box.left < x + width && y < box.bottom && box.top < y + height;

/** A window whose lower right corner was pulled to the pointer. It stays on the page, and never gets too small. */
export function resized(rect: WindowRect, pointer: { x: number; y: number }, page: Size, least: Size): WindowRect {
  const side = (start: number, end: number, whole: number, smallest: number): [position: number, length: number] => {
    const position = clamp(start, 0, Math.max(0, whole - smallest));
    return [position, Math.max(smallest, Math.min(end - start, whole - position))];
  };
  const [translateX, width] = side(rect.translateX, pointer.x, page.width, least.width);
  const [translateY, height] = side(rect.translateY, pointer.y, page.height, least.height);
  return { width, height, translateX, translateY };
}

/** Pulls a window back onto a page that has become smaller. */
export const pulledBack = (rect: WindowRect, page: Size): WindowRect => ({
  ...rect,
  translateX: clamp(rect.translateX, 0, Math.max(0, page.width - rect.width)),
  translateY: clamp(rect.translateY, 0, Math.max(0, page.height - rect.height)),
});
