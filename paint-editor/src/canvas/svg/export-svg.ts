import { artBoardCenter, CANVAS_SCALE } from "../art-board.ts";
import type { ItemSvg } from "../item-record.ts";
import type { Frame } from "./frame.ts";

/** An SVG of items that shows what lies in the frame. Both the frame and the result are in units of `scale`. */
export function writeSvg(items: readonly ItemSvg[], { x, y, width, height }: Frame, scale: number): string {
  const definitions = items.map((item) => item.definitions).join("");
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" xmlns:xlink="http://www.w3.org/1999/xlink" version="1.1"`,
    ` width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">`,
    definitions && `<defs>${definitions}</defs>`,
    `<g transform="translate(${-x},${-y}) scale(${scale})" fill="none" stroke="none" stroke-miterlimit="10">`,
    ...items.map((item) => item.drawn),
    "</g></svg>",
  ].join("");
}

export interface ExportedSvg {
  text: string;
  rotationCenterX: number;
  rotationCenterY: number;
}

const DECIMALS = 1000;

/**
 * The items as a costume, whose content begins at its origin. `bounds` are those of the items in canvas units,
 * strokes included.
 *
 * Importing it with its rotation centre puts everything back exactly: the offset is cut to a few decimals before it goes
 * into both, so nothing creeps however often a costume is opened and stored.
 */
export function exportSvg(
  items: readonly ItemSvg[],
  bounds: paper.Rectangle,
  center: paper.Point = artBoardCenter,
): ExportedSvg {
  if (items.length === 0 || (bounds.width === 0 && bounds.height === 0)) {
    const text = writeSvg(items, { x: 0, y: 0, width: 0, height: 0 }, 1 / CANVAS_SCALE);
    return { text, rotationCenterX: 0, rotationCenterY: 0 };
  }
  // What computing adds to a round number must not make a costume larger.
  const cut = (value: number, round: (value: number) => number) =>
    round(Number(((value / CANVAS_SCALE) * DECIMALS).toFixed(3))) / DECIMALS;
  const [x, y] = [cut(bounds.left, Math.floor), cut(bounds.top, Math.floor)];
  const size = (end: number, start: number) => Number((cut(end, Math.ceil) - start).toFixed(3));
  const frame = { x, y, width: size(bounds.right, x), height: size(bounds.bottom, y) };
  return {
    text: writeSvg(items, frame, 1 / CANVAS_SCALE),
    rotationCenterX: center.x / CANVAS_SCALE - x,
    rotationCenterY: center.y / CANVAS_SCALE - y,
  };
}
