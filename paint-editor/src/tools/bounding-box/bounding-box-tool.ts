import { keepOthersStill } from "../../canvas/still-pictures.ts";
import { type HitOptions, isBoundsHandle } from "../../items/hit-test.ts";
import { selectedRootItems } from "../../items/selection.ts";
import paper from "../../paper.ts";
import type { PaintSession } from "../../session/session.ts";
import { type Cursor, isBitmapMode, type Mode } from "../../store/enums.ts";
import { MoveTool } from "./move-tool.ts";
import { RotateTool } from "./rotate-tool.ts";
import { ScaleTool } from "./scale-tool.ts";
import {
  type BoundsGroup,
  drawSelectionBounds,
  removeBoundsHandles,
  removeSelectionBounds,
} from "./selection-bounds.ts";

/** How a press can go on: by a handle, by the handle below the bounds, or by an item. */
type Gesture = "SCALE" | "ROTATE" | "MOVE";

/** The handle that turns hangs from what is selected. So near to that, in pixels of the screen, a press is meant for it. */
const STEM_START = 3;

/** Says where a handle can be pulled. The ends of a straight line are no corners. */
function resizeCursor(handle: paper.Point, center: paper.Point): Cursor {
  const { x, y } = handle.subtract(center);
  if (Math.abs(x) < 1e-8) return "ns-resize";
  if (Math.abs(y) < 1e-8) return "ew-resize";
  return x * y < 0 ? "nesw-resize" : "nwse-resize";
}

export interface PressOptions {
  clone?: boolean;
  multiselect?: boolean;
  doubleClicked?: boolean;
}

/**
 * Shows the bounds of the selection, and moves, scales and turns it. It is no tool of its own: the tools that select have
 * one and hand their events on.
 */
export class BoundingBoxTool {
  readonly _modeMap: { SCALE: ScaleTool; ROTATE: RotateTool; MOVE: MoveTool };
  private gesture: Gesture | null = null;
  /** Of the drag that is under way. */
  private lastEvent!: paper.ToolEvent;
  private endStillness: (() => void) | null = null;
  private bounds: BoundsGroup | null = null;
  private cursor: Cursor = "default";

  constructor(
    mode: Mode,
    private readonly session: PaintSession,
  ) {
    this._modeMap = {
      SCALE: new ScaleTool(isBitmapMode(mode), session),
      ROTATE: new RotateTool(session),
      MOVE: new MoveTool(mode, session),
    };
  }

  onSelectionChanged(items: readonly paper.Item[]): void {
    // A drag has the bounds in hand, and draws them anew at its end.
    if (this.gesture) return;
    if (items.length > 0) this.setSelectionBounds();
    else this.removeBoundsPath();
  }

  setSelectionBounds(): void {
    this.keepBounds(drawSelectionBounds());
  }
  removeBoundsPath(): void {
    removeSelectionBounds();
    this.keepBounds(null);
  }
  private keepBounds(bounds: BoundsGroup | null): void {
    this.bounds = this._modeMap.MOVE.boundsPath = bounds;
  }

  /** What a press here would do, and to what. */
  private gestureAt(point: paper.Point, options: HitOptions): { gesture: Gesture; hit: paper.HitResult } | null {
    const hits = paper.project.hitTestAll(point, options);
    const handle = hits.find(({ item }) => item.data.isScaleHandle);
    if (handle) return { gesture: "SCALE", hit: handle };
    const rotation = hits.findLast(({ item }) => item.data.isRotHandle);
    if (rotation && (point.y - rotation.item.bounds.top) * paper.view.zoom > STEM_START) {
      return { gesture: "ROTATE", hit: rotation };
    }
    const hit = hits.find(({ item }) => !item.data.isRotHandle);
    return hit ? { gesture: "MOVE", hit } : null;
  }

  /** Returns whether the press is on something that can be moved or pulled. */
  onMouseDown(event: paper.ToolEvent, options: HitOptions, press: PressOptions = {}): boolean {
    const found = this.gestureAt(event.point, options);
    if (!found) {
      if (!press.multiselect) this.removeBoundsPath();
      return false;
    }
    const { gesture, hit } = found;
    const { SCALE, ROTATE, MOVE } = this._modeMap;
    if (gesture === "MOVE") {
      MOVE.onMouseDown({ event, hit, ...press });
      removeBoundsHandles();
    } else if (gesture === "SCALE") {
      SCALE.onMouseDown(event, hit.item.data.index, this.bounds!, selectedRootItems());
      removeBoundsHandles();
    } else {
      this.setCursor("grabbing");
      ROTATE.onMouseDown(event, this.bounds!.bounds.center, selectedRootItems());
      this.removeBoundsPath();
    }
    this.gesture = gesture;
    this.lastEvent = event;
    return true;
  }

  /** Shows by the cursor what a press would do. */
  onMouseMove(event: paper.ToolEvent, options: HitOptions): void {
    // Nothing but a handle changes the cursor.
    const { match } = options as { match(hit: paper.HitResult): boolean };
    const isHandle = (hit: paper.HitResult) => isBoundsHandle(hit.item) && match(hit);
    const found = this.bounds && this.gestureAt(event.point, { ...options, match: isHandle });
    if (found?.gesture === "SCALE") {
      this.setCursor(resizeCursor(found.hit.item.position, this.bounds!.firstChild.bounds.center));
    } else this.setCursor(found ? "grab" : "default");
  }

  onMouseDrag(event: paper.ToolEvent): void {
    if (!this.gesture) return;
    this.endStillness ??= keepOthersStill();
    if (this.gesture === "MOVE") this.setCursor("grabbing");
    this._modeMap[this.gesture].onMouseDrag(event);
  }

  onMouseUp(event: paper.ToolEvent, options: HitOptions): void {
    if (!this.gesture) return;
    this.endGesture(event);
    this.setSelectionBounds();
    this.onMouseMove(event, options);
  }
  private endGesture(event: paper.ToolEvent): void {
    this.endStillness?.();
    this.endStillness = null;
    if (this.gesture) this._modeMap[this.gesture].onMouseUp(event);
    this.gesture = null;
  }

  setCursor(cursor: Cursor): void {
    if (cursor === this.cursor) return;
    this.cursor = cursor;
    this.session.setCursor(cursor);
  }

  /** Another tool can be chosen in the middle of a drag. */
  deactivateTool(): void {
    this.endGesture(this.lastEvent);
    this.removeBoundsPath();
    this.setCursor("default");
  }
}
