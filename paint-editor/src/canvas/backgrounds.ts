import paper from "../paper.ts";
import { artBoardBounds, artBoardCenter, maxWorkspaceBounds } from "./art-board.ts";
import { markAsGuide } from "./guides.ts";

/** Side of a chequer in canvas units. */
const CELL = 8;

/**
 * One path that covers every other cell: with the even-odd rule, a line that runs up and down through the columns and
 * back through the rows fills the chequers.
 */
export function checkerPoints(columns: number, rows: number): [x: number, y: number][] {
  const points: [number, number][] = [];
  let [x, y] = [0, 0];
  for (let column = 0; column < columns; column++) {
    // The last column of an art board can be narrower than the others.
    points.push([x, y], [Math.min(x + 1, columns), y]);
    x++;
    y = y === 0 ? rows : 0;
  }
  y = rows - 1;
  x = columns;
  while (y > 0) {
    points.push([x, y]);
    x = x === 0 ? columns : 0;
    points.push([x, y]);
    y--;
  }
  return points;
}

/** A white art board under chequers, clipped to the workspace, in units of one cell. */
function makeCheckerboard(columns: number, rows: number, opacity: number): paper.Group {
  const board = new paper.Path.Rectangle({ rectangle: artBoardBounds.scale(1 / CELL), insert: false });
  board.position = artBoardCenter;
  const checkers = new paper.Path({ segments: checkerPoints(columns, rows), insert: false });
  checkers.fillRule = "evenodd";
  checkers.opacity = opacity;
  checkers.position = artBoardCenter;
  const clip = new paper.Path.Rectangle({ rectangle: maxWorkspaceBounds, insert: false });
  clip.position = artBoardCenter;
  clip.scale(1 / CELL);
  const group = new paper.Group({ children: [board, checkers, clip], insert: false });
  clip.clipMask = true;
  return group;
}

/** What lies behind the drawing, once for each kind of costume. */
export function makeBackgrounds(layer: paper.Layer): { vectorBackground: paper.Group; bitmapBackground: paper.Group } {
  const { width, height } = artBoardBounds;
  const bitmapBackground = makeCheckerboard(width / CELL, height / CELL, 0.55);
  bitmapBackground.position = artBoardCenter;
  bitmapBackground.scale(CELL);

  const cells = maxWorkspaceBounds.width / CELL;
  const checkerboard = makeCheckerboard(cells, cells + 1, 0.55);
  checkerboard.position = artBoardCenter;
  checkerboard.scale(CELL);
  const around = new paper.Path.Rectangle({ rectangle: maxWorkspaceBounds, insert: false });
  around.position = artBoardCenter;
  const vectorBackground = new paper.Group({ children: [around, checkerboard], insert: false });

  for (const background of [vectorBackground, bitmapBackground]) {
    markAsGuide(background);
    layer.addChild(background);
  }
  return { vectorBackground, bitmapBackground };
}
