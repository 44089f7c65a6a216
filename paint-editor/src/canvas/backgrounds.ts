import paper from "../paper.ts";
import { artBoardBounds, artBoardCenter, maxWorkspaceBounds } from "./art-board.ts";
import { markAsGuide } from "./guides.ts";

/** Side of a chequer in canvas units. */
const CELL = 8;

interface Drawing {
  item: paper.Item;
  context: CanvasRenderingContext2D;
}

/**
 * Fills every other cell of an item, where it can be seen: a workspace has millions. With the even-odd rule, columns and
 * rows leave each other out where they cross. They are counted from the lower left corner.
 */
function drawCheckers({ item: { bounds, fillColor }, context }: Drawing): false {
  const seen = bounds.intersect(paper.view.bounds);
  if (seen.width <= 0 || seen.height <= 0) return false;
  const left = seen.left - ((seen.left - bounds.left) % (2 * CELL));
  const bottom = seen.bottom + ((bounds.bottom - seen.bottom) % (2 * CELL));
  context.beginPath();
  context.rect(seen.x, seen.y, seen.width, seen.height);
  context.clip();
  context.beginPath();
  for (let x = left + CELL; x < seen.right; x += 2 * CELL) context.rect(x, seen.y, CELL, seen.height);
  for (let y = bottom - 2 * CELL; y + CELL > seen.top; y -= 2 * CELL) context.rect(seen.x, y, seen.width, CELL);
  context.fillStyle = fillColor!.toCSS(true);
  context.fill("evenodd");
  return false;
}

/** A white art board under chequers, clipped to the workspace. */
function makeCheckerboard(columns: number, rows: number, opacity: number): paper.Group {
  const board = new paper.Path.Rectangle({ rectangle: artBoardBounds, insert: false });
  const checkers = new paper.Path.Rectangle({ size: [columns * CELL, rows * CELL], insert: false });
  checkers.onDraw = drawCheckers;
  checkers.opacity = opacity;
  const clip = new paper.Path.Rectangle({ rectangle: maxWorkspaceBounds, insert: false });
  for (const item of [checkers, clip]) item.position = artBoardCenter;
  const group = new paper.Group({ children: [board, checkers, clip], insert: false });
  clip.clipMask = true;
  return group;
}

/** What lies behind the drawing, once for each kind of costume. */
export function makeBackgrounds(layer: paper.Layer): { vectorBackground: paper.Group; bitmapBackground: paper.Group } {
  const { width, height } = artBoardBounds;
  const bitmapBackground = makeCheckerboard(width / CELL, height / CELL, 0.55);
  const cells = maxWorkspaceBounds.width / CELL;
  const checkerboard = makeCheckerboard(cells, cells + 1, 0.55);
  const around = new paper.Path.Rectangle({ rectangle: maxWorkspaceBounds, insert: false });
  around.position = artBoardCenter;
  const vectorBackground = new paper.Group({ children: [around, checkerboard], insert: false });

  for (const background of [vectorBackground, bitmapBackground]) {
    markAsGuide(background);
    layer.addChild(background);
  }
  return { vectorBackground, bitmapBackground };
}
