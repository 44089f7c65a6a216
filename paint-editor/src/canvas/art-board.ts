import paper from "../paper.ts";

/** The art board in canvas units: two for each unit of the stage. Follows the stage size. */
export let artBoardBounds = new paper.Rectangle(0, 0, 960, 720);
/** Where the costume's rotation centre lies. */
export let artBoardCenter = artBoardBounds.center;

/** Canvas units for one unit of an SVG or of the stage. */
export const CANVAS_SCALE = 2;

export const maxWorkspaceBounds = new paper.Rectangle(-10_000, -10_000, 20_000, 20_000);

/** Takes the stage size. */
export function setArtBoardSize(width: number, height: number): void {
  artBoardBounds = new paper.Rectangle(0, 0, width * CANVAS_SCALE, height * CANVAS_SCALE);
  artBoardCenter = artBoardBounds.center;
}
