import type { PixelBounds as Bounds } from "../bitmap/pixels.ts";

/** Length and start of a bar, in percent of its track. */
export interface Scrollbar {
  length: number;
  start: number;
}

const noBar: Scrollbar = { length: 100, start: 0 };

function unite(one: Bounds, other: Bounds): Bounds {
  const [x, y] = [Math.min(one.x, other.x), Math.min(one.y, other.y)];
  const right = Math.max(one.x + one.width, other.x + other.width);
  const bottom = Math.max(one.y + one.height, other.y + other.height);
  return { x, y, width: right - x, height: bottom - y };
}

/** Which part of the drawing the view shows. An empty drawing has the whole workspace to move in. */
export function computeScrollbars(
  view: Bounds,
  content: Bounds | null,
  workspace: Bounds,
): { horizontal: Scrollbar; vertical: Scrollbar } {
  const hasContent = !!content?.width && !!content.height;
  const all = hasContent ? unite(content, view) : workspace;
  const isAllShown = hasContent && all.width === view.width && all.height === view.height;
  if (isAllShown) return { horizontal: noBar, vertical: noBar };
  const bar = (from: number, size: number, start: number, total: number): Scrollbar => {
    const length = Math.min(100, (100 * size) / total);
    const place = (100 * (from + size / 2 - start)) / total - length / 2;
    // The view can reach beyond the workspace.
    return { length, start: Math.min(Math.max(0, place), 100 - length) };
  };
  return {
    horizontal: bar(view.x, view.width, all.x, all.width),
    vertical: bar(view.y, view.height, all.y, all.height),
  };
}
