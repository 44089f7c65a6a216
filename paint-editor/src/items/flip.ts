import { makeCanvas, rasterItem } from "../canvas/layers.ts";
import { drawingContext } from "../canvas/raster-context.ts";
import { isSeen } from "./kinds.ts";
import { selectedRootItems } from "./selection.ts";
import { ensureClockwise, getAllRootItems } from "./walk.ts";

/** Which way things are mirrored: sideways, or upside down. */
export type FlipDirection = "horizontal" | "vertical";

const factors = { horizontal: [-1, 1], vertical: [1, -1] } as const;

/** Mirrors the selected items in their place, or all of them. */
export function flipItems(direction: FlipDirection): void {
  const selected = selectedRootItems();
  const items = selected.length > 0 ? selected : getAllRootItems();
  const shown = items.filter(isSeen);
  if (shown.length === 0) return;
  const { center } = shown.map((item) => item.bounds).reduce((all, bounds) => all.unite(bounds));
  const [x, y] = factors[direction];
  for (const item of items) {
    item.scale(x, y, center);
    ensureClockwise(item);
  }
}

/** Mirrors the bitmap costume about the middle of the art board. */
export function flipBitmap(direction: FlipDirection): void {
  const raster = rasterItem();
  const { height, width } = raster.canvas;
  const [x, y] = factors[direction];
  const mirrored = makeCanvas(width, height);
  const copy = mirrored.getContext("2d")!;
  copy.scale(x, y);
  copy.drawImage(raster.canvas, x < 0 ? -width : 0, y < 0 ? -height : 0);
  const context = drawingContext(raster);
  context.clearRect(0, 0, width, height);
  context.drawImage(mirrored, 0, 0);
}
