import type { Costume } from "#runtime/model/records.ts";

interface Size {
  width: number;
  height: number;
}

type Picture = Pick<Costume, "bitmapResolution" | "dataFormat" | "rotationCenterX" | "rotationCenterY" | "size">;

/** More would make each stroke take seconds. The art board has two pixels for a unit of the stage. */
const MOST_PIXELS = 2 ** 24;

/** How long a side of the art board must be for a picture that reaches so far around its centre, both in pixels. */
const sideFor = (length: number, centre: number, resolution: number): number =>
  Math.ceil((2 * Math.max(centre, length - centre)) / resolution - 1e-6);

function sizeFor({ bitmapResolution, dataFormat, rotationCenterX, rotationCenterY, size }: Picture): Size {
  // Drawings reach as far as they like.
  if (dataFormat === "svg" || !size) return { width: 0, height: 0 };
  return {
    width: sideFor(size[0], rotationCenterX, bitmapResolution),
    height: sideFor(size[1], rotationCenterY, bitmapResolution),
  };
}

/** The art board lies around the rotation centre. It is as large as the stage, or as a larger bitmap needs it. */
export function artBoardSize(costume: Picture, stage: Size): Size {
  const needed = sizeFor(costume);
  const width = Math.max(stage.width, needed.width);
  const height = Math.max(stage.height, needed.height);
  return width * height * 4 > MOST_PIXELS ? stage : { width, height };
}

/** Whether a bitmap is too large for all of it to be shown. */
export function reachesBeyond(costume: Picture, artBoard: Size): boolean {
  const needed = sizeFor(costume);
  return needed.width > artBoard.width || needed.height > artBoard.height;
}
