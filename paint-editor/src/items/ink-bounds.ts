/*
 * Measures items by the ink of their letters. Groups are walked down to their seen children and
 * joined, texts are measured line by line on a canvas of their own, and other items keep the
 * library's bounds.
 */
import paper from "../paper.ts";
import { isGroup, isPointText, isSeen } from "./kinds.ts";

interface LaidOut {
  style: { _getCanvasFont(): string };
  lines: { content: string; bounds: paper.Rectangle }[];
}

function inkOfText(text: paper.PointText): paper.Rectangle {
  const { style, lines } = text as unknown as LaidOut;
  const context = document.createElement("canvas").getContext("2d")!;
  context.font = style._getCanvasFont();
  const [first] = lines;
  const corners = lines.flatMap(({ content, bounds }) => {
    const ink = context.measureText(content);
    // The first line's baseline is the local y 0: tops of -12 and 2.4 give 0 and 14.4.
    const baseline = bounds.y - first!.bounds.y;
    const [left, right] = [bounds.x - ink.actualBoundingBoxLeft, bounds.x + ink.actualBoundingBoxRight];
    const [top, bottom] = [baseline - ink.actualBoundingBoxAscent, baseline + ink.actualBoundingBoxDescent];
    return [left, right].flatMap((x) => [top, bottom].map((y) => text.matrix.transform(new paper.Point(x, y))));
  });
  // Starting from the library's box, the result can grow but not shrink.
  return corners.reduce((all, corner) => all.include(corner), text.bounds);
}

/** The bounds of an item with all that its texts show: slanted letters lean out of the box that the library counts. */
export function inkBounds(item: paper.Item): paper.Rectangle {
  if (isPointText(item)) return inkOfText(item);
  if (!isGroup(item)) return item.bounds;
  const shown = item.children.filter((child) => isSeen(child) && !child.clipMask).map(inkBounds);
  if (shown.length === 0) return item.bounds;
  const all = shown.reduce((one, other) => one.unite(other));
  // Ink beyond the clip doesn't show, so it is cut off where the two overlap.
  return item.clipped && all.intersects(item.bounds) ? all.intersect(item.bounds) : all;
}
