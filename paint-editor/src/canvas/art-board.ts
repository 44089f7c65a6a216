import paper from "../paper.ts";

/** The art board in canvas units: two for each unit of the stage. Follows the stage size, unless a costume needs more. */
export let artBoardBounds = new paper.Rectangle(0, 0, 960, 720);
/** Where the costume's rotation centre lies. */
export let artBoardCenter = artBoardBounds.center;

/** Canvas units for one unit of an SVG or of the stage. */
export const CANVAS_SCALE = 2;

export const maxWorkspaceBounds = new paper.Rectangle(-10_000, -10_000, 20_000, 20_000);

/** Takes units of the stage. Gives whether that is another size than before. */
export function setArtBoardSize(width: number, height: number): boolean {
  const bounds = new paper.Rectangle(0, 0, width * CANVAS_SCALE, height * CANVAS_SCALE);
  const isNew = !bounds.equals(artBoardBounds);
  artBoardBounds = bounds;
  artBoardCenter = bounds.center;
  return isNew;
}
