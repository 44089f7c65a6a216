import { commitItemToRaster } from "../bitmap/floating-selection.ts";
import { cropImage, findOpaqueBounds } from "../bitmap/pixels.ts";
import { artBoardCenter } from "../canvas/art-board.ts";
import { readBitmap } from "../canvas/bitmap-record.ts";
import { type DrawingRecord, writeDrawing } from "../canvas/drawing-record.ts";
import { type ItemRecord, makeRecordedItem } from "../canvas/item-record.ts";
import { makeCanvas } from "../canvas/layers.ts";
import { exportSvg } from "../canvas/svg/export-svg.ts";
import paper from "../paper.ts";
import { isBitmap } from "../store/enums.ts";
import type { UndoSnapshot } from "../store/undo.ts";

/** A drawing as its costume holds it; the centre counts from its corner. */
export type WrittenVersion = ({ isVector: true; text: string } | { isVector: false; image: ImageData }) & {
  centreX: number;
  centreY: number;
};

export function writeVector(
  recorded: readonly ItemRecord[],
  center = artBoardCenter,
): WrittenVersion & { isVector: true } {
  const { items, bounds } = writeDrawing(recorded);
  const { text, rotationCenterX: centreX, rotationCenterY: centreY } = exportSvg(items, bounds, center);
  return { isVector: true, text, centreX, centreY };
}

export function writeBitmap(image: ImageData, { x, y } = artBoardCenter): WrittenVersion & { isVector: false } {
  const bounds = findOpaqueBounds(image);
  return { isVector: false, image: cropImage(image, bounds), centreX: x - bounds.x, centreY: y - bounds.y };
}

/** The bitmap costume of an undo step together with what floated above it. */
function wholeBitmap({ bitmap, items }: DrawingRecord): ImageData {
  const image = readBitmap(bitmap)!;
  if (items.length === 0) return image;
  const canvas = makeCanvas(image.width, image.height);
  const context = canvas.getContext("2d")!;
  context.putImageData(image, 0, 0);
  const raster = new paper.Raster({ canvas, insert: false } as object);
  for (const record of items) commitItemToRaster(makeRecordedItem(record), raster);
  return context.getImageData(0, 0, image.width, image.height);
}

/** Writes the drawings of undo steps that are made on the art board of now, also when it has another size by then. */
export function snapshotWriter(): (snapshot: UndoSnapshot) => WrittenVersion {
  const center = artBoardCenter;
  return ({ json, paintEditorFormat }) =>
    isBitmap(paintEditorFormat) ? writeBitmap(wholeBitmap(json), center) : writeVector(json.items, center);
}
