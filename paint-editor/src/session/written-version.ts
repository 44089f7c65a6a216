import { cropImage, findOpaqueBounds } from "../bitmap/pixels.ts";
import { artBoardCenter } from "../canvas/art-board.ts";
import { readBitmap } from "../canvas/bitmap-record.ts";
import { writeDrawing } from "../canvas/drawing-record.ts";
import type { ItemRecord } from "../canvas/item-record.ts";
import { exportSvg } from "../canvas/svg/export-svg.ts";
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

/** Writes the drawings of undo steps that are made on the art board of now, also when it has another size by then. */
export function snapshotWriter(): (snapshot: UndoSnapshot) => WrittenVersion {
  const center = artBoardCenter;
  return ({ json, paintEditorFormat }) =>
    isBitmap(paintEditorFormat) ? writeBitmap(readBitmap(json.bitmap)!, center) : writeVector(json.items, center);
}
