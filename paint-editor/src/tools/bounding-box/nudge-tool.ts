import { dragLimitBounds } from "../../canvas/view.ts";
import { selectedRootItems } from "../../items/selection.ts";
import paper from "../../paper.ts";
import type { PaintSession } from "../../session/session.ts";
import { isBitmapMode, type Mode } from "../../store/enums.ts";
import type { BoundingBoxTool } from "./bounding-box-tool.ts";
import { unitedBounds } from "./selection-bounds.ts";

const STEP_WITH_SHIFT = 15;
/** How much of the selection stays within reach. */
const MIN_REST = 1;
/** Less than this is but the rest of a calculation. */
const MIN_STEP = 1e-6;

/** Where each arrow key leads. */
export const arrowKeys: Record<string, [x: number, y: number]> = {
  up: [0, -1],
  down: [0, 1],
  left: [-1, 0],
  right: [1, 0],
};

/** How far bounds can move by `way` until hardly anything of them is left between the two ends. */
function limit(way: number, start: number, end: number, limitStart: number, limitEnd: number): number {
  if (way < 0) return Math.min(0, Math.max(way, limitStart + MIN_REST - end));
  return Math.max(0, Math.min(way, limitEnd - MIN_REST - start));
}

/** Moves the selection by the arrow keys. However long a key is held, that is one edit. */
export class NudgeTool {
  private hasMoved = false;

  constructor(
    private readonly mode: Mode,
    private readonly boundingBoxTool: BoundingBoxTool,
    private readonly session: PaintSession,
  ) {}

  readonly onKeyDown = (event: paper.KeyEvent): void => {
    const direction = arrowKeys[event.key];
    const items = selectedRootItems();
    const bounds = unitedBounds(items);
    if (!direction || !bounds || !this.session.hearsKey(event.event)) return;
    const step = (event.modifiers.shift ? STEP_WITH_SHIFT : 1) / paper.view.zoom;
    const reach = dragLimitBounds(isBitmapMode(this.mode));
    const x = limit(direction[0] * step, bounds.left, bounds.right, reach.left, reach.right);
    const y = limit(direction[1] * step, bounds.top, bounds.bottom, reach.top, reach.bottom);
    event.preventDefault();
    // At the end of its reach the selection stays, which is no edit.
    if (Math.abs(x + y) < MIN_STEP) return;
    for (const item of items) item.translate([x, y]);
    this.hasMoved = true;
    // Another tool or window may get the key's end.
    this.session.continueEdit();
    this.boundingBoxTool.setSelectionBounds();
  };

  readonly onKeyUp = (event: paper.KeyEvent): void => {
    if (!arrowKeys[event.key] || !this.hasMoved) return;
    this.hasMoved = false;
    this.session.onUpdateImage();
  };
}
