import paper from "../paper.ts";

/** The art board in canvas units: two for each unit of the stage. Follows the stage size, unless a costume needs more. */
export let artBoardBounds = new paper.Rectangle(0, 0, 960, 720);
/** Where the costume's rotation centre lies. */
export let artBoardCenter = artBoardBounds.center;

/** Canvas units for one unit of an SVG or of the stage. */
export const CANVAS_SCALE = 2;

export const maxWorkspaceBounds = new paper.Rectangle(-10_000, -10_000, 20_000, 20_000);

interface Size {
  width: number;
  height: number;
}

const boundsOf = ({ width, height }: Size) => new paper.Rectangle(0, 0, width * CANVAS_SCALE, height * CANVAS_SCALE);

let stageBounds = artBoardBounds;

/** How much further the centre lies than on an art board of the stage's size, on which views are saved. */
export const centerOffset = (): paper.Point => artBoardCenter.subtract(stageBounds.center);

/** Takes units of the stage. Tells what has another size than before. */
export function setArtBoardSize(size: Size, stage: Size): { isNewBoard: boolean; isNewStage: boolean } {
  const [bounds, boundsOfStage] = [boundsOf(size), boundsOf(stage)];
  const news = { isNewBoard: !bounds.equals(artBoardBounds), isNewStage: !boundsOfStage.equals(stageBounds) };
  artBoardBounds = bounds;
  artBoardCenter = bounds.center;
  stageBounds = boundsOfStage;
  return news;
}
