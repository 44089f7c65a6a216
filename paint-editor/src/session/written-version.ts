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

export function writeVector(recorded: readonly ItemRecord[]): WrittenVersion & { isVector: true } {
  const { items, bounds } = writeDrawing(recorded);
  const { text, rotationCenterX: centreX, rotationCenterY: centreY } = exportSvg(items, bounds);
  return { isVector: true, text, centreX, centreY };
}

export function writeBitmap(image: ImageData): WrittenVersion & { isVector: false } {
  const bounds = findOpaqueBounds(image);
  const { x, y } = artBoardCenter;
  return { isVector: false, image: cropImage(image, bounds), centreX: x - bounds.x, centreY: y - bounds.y };
}

/** The drawing of an undo step. */
export const writeSnapshot = ({ json, paintEditorFormat }: UndoSnapshot): WrittenVersion =>
  isBitmap(paintEditorFormat) ? writeBitmap(readBitmap(json.bitmap)!) : writeVector(json.items);
