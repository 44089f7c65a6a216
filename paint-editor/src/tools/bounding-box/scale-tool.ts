import { dragLimitBounds } from "../../canvas/view.ts";
import { clampPoint } from "../../geometry/constrain.ts";
import { paintHooks } from "../../hooks.ts";
import paper from "../../paper.ts";
import type { PaintSession } from "../../session/session.ts";
import { type BoundsGroup, FLAT_SIDE, handleNames } from "./selection-bounds.ts";

/** Dragged onto the opposite side, a selection does not vanish. */
const MIN_FACTOR = 1e-4;

const atLeast = (factor: number, min: number): number => (factor > 0 ? Math.max(factor, min) : Math.min(factor, -min));

/**
 * Scales the selection by one of its handles. Add-ons read and write the fields, and can put drags of their own in place of
 * this one.
 */
export class ScaleTool {
  active = false;
  /** The handle that is dragged, 0 to 7. */
  index = 0;
  isCorner = false;
  /** What stays in its place: the opposite handle, or with Alt the middle. */
  pivot!: paper.Point;
  origPivot!: paper.Point;
  /** Where the dragged handle would be if it followed the pointer alone. */
  corner!: paper.Point;
  /** From the pivot to the corner, at the press. */
  origSize!: paper.Point;
  origCenter!: paper.Point;
  /** The last step had its pivot in the middle. */
  centered = false;
  /** By how much the selection has been scaled since the press. */
  lastSx = 1;
  lastSy = 1;
  lastPoint: paper.Point | null = null;
  /** Holds the selection and its bounds during the drag. */
  itemGroup: paper.Group | null = null;
  selectionAnchor: paper.Item | null = null;
  private items: { item: paper.Item; below: paper.Item | null; parent: paper.Item }[] = [];

  constructor(
    readonly isBitmap: boolean,
    private readonly session: PaintSession,
  ) {}

  _getRectCornerNameByIndex(index: number): (typeof handleNames)[number] {
    return handleNames[index]!;
  }

  onMouseDown(event: paper.ToolEvent, index: number, bounds: BoundsGroup, items: paper.Item[]): void {
    if (this.active) return;
    const rectangle = bounds.firstChild.bounds;
    const at = (handle: number) => rectangle[this._getRectCornerNameByIndex(handle % 8)];
    this.active = true;
    this.index = index;
    this.isCorner = index % 2 === 0;
    this.pivot = this.origPivot = at(index + 4);
    this.corner = at(index);
    this.origSize = this.corner.subtract(this.pivot);
    this.origCenter = rectangle.center;
    this.centered = false;
    this.lastSx = this.lastSy = 1;
    this.lastPoint = null;
    this.selectionAnchor = bounds.selectionAnchor;
    this.group(items, bounds);
    paintHooks.toolDown.send({ tool: this, kind: "scale", event });
  }

  /** The items, from the bottom, move into a group at the place of the topmost one. */
  private group(items: paper.Item[], bounds: BoundsGroup): void {
    this.items = items.map((item) => ({ item, below: item.previousSibling, parent: item.parent }));
    this.itemGroup = new paper.Group({ insert: false });
    this.itemGroup.data = { isHelperItem: true };
    this.itemGroup.insertAbove(items.at(-1)!);
    this.itemGroup.addChildren([...items, bounds]);
  }

  /** Every item goes back to where it was among the others. */
  private ungroup(): void {
    for (const { item, below, parent } of this.items) {
      if (below) item.insertAbove(below);
      else parent.insertChild(0, item);
    }
    this.itemGroup?.remove();
    this.itemGroup = null;
    this.items = [];
  }

  onMouseDrag(event: paper.ToolEvent): void {
    if (!this.active) return;
    paintHooks.toolDrag.send({ tool: this, kind: "scale", event });
    // Read at every step: an add-on can be switched on in the middle of a drag.
    const { paintSkew, paintSnap } = paintHooks.toolHooks;
    const scale = (scaled: paper.ToolEvent) => (paintSnap ? paintSnap.call(this, scaled) : this.scaleItems(scaled));
    if (paintSkew) paintSkew.call(this, event, scale);
    else scale(event);
  }

  /** The tool's own drag. Add-ons can say how far the pointer leads, and by how much each side is scaled instead. */
  scaleItems(
    event: paper.ToolEvent,
    snap = (_axis: "x" | "y", factor: number) => factor,
    reach = dragLimitBounds(this.isBitmap),
  ): void {
    const { alt, shift } = event.modifiers;
    const group = this.itemGroup!;
    const point = clampPoint(event.point, reach);
    this.corner = this.corner.add(point.subtract(this.lastPoint ?? event.lastPoint));
    this.lastPoint = point;
    if (alt) {
      group.position = this.pivot = this.origCenter;
    } else if (this.centered) {
      group.scale(1 / this.lastSx, 1 / this.lastSy, this.pivot);
      this.selectionAnchor!.scale(this.lastSx, this.lastSy);
      this.lastSx = this.lastSy = 1;
      this.pivot = this.origPivot;
    }
    this.centered = alt;

    const size = this.corner.subtract(this.pivot).multiply(alt ? 2 : 1);
    const isFlat = { x: Math.abs(this.origSize.x) <= FLAT_SIDE, y: Math.abs(this.origSize.y) <= FLAT_SIDE };
    let sx = isFlat.x ? 1 : snap("x", size.x / this.origSize.x);
    let sy = isFlat.y ? 1 : snap("y", size.y / this.origSize.y);
    if (this.isCorner && !shift) {
      const factor = Math.max(isFlat.x ? 0 : Math.abs(sx), isFlat.y ? 0 : Math.abs(sy));
      [sx, sy] = [sx > 0 ? factor : -factor, sy > 0 ? factor : -factor];
    }
    [sx, sy] = [atLeast(sx, MIN_FACTOR), atLeast(sy, MIN_FACTOR)];
    group.scale(sx / this.lastSx, sy / this.lastSy, this.pivot);
    this.selectionAnchor!.scale(this.lastSx / sx, this.lastSy / sy);
    [this.lastSx, this.lastSy] = [sx, sy];
  }

  onMouseUp(event: paper.ToolEvent): void {
    if (!this.active) return;
    paintHooks.toolUp.send({ tool: this, kind: "scale", event });
    this.active = false;
    // The costume may have been closed in the meantime.
    if (!this.itemGroup?.isInserted()) return;
    const isScaled = this.lastPoint !== null;
    for (const { item } of this.items) if (isScaled && item.data?.isPGTextItem) item.data.wasScaled = true;
    this.ungroup();
    // A mere click on a handle is no edit.
    if (isScaled) this.session.onUpdateImage();
  }
}
