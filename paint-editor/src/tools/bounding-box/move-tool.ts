import { artBoardCenter } from "../../canvas/art-board.ts";
import { dragCrosshairLayer } from "../../canvas/layers.ts";
import { dragLimitBounds } from "../../canvas/view.ts";
import { clampPoint, snapToAngle } from "../../geometry/constrain.ts";
import { distanceToRectangle } from "../../geometry/distance.ts";
import { paintHooks } from "../../hooks.ts";
import { isCompoundPath, isGroup, isPointText, rootItemOf } from "../../items/kinds.ts";
import {
  deselectEverything,
  selectedMovableItems,
  selectedRootItems,
  setRootSelection,
  setSelectedDeep,
} from "../../items/selection.ts";
import paper from "../../paper.ts";
import type { PaintSession } from "../../session/session.ts";
import { isBitmapMode, type Mode } from "../../store/enums.ts";
import { type BoundsGroup, unitedBounds } from "./selection-bounds.ts";

// In pixels of the screen.
const SNAP_DISTANCE = 4;
const CROSSHAIR_DISTANCE = 10;
const CROSSHAIR_OPACITY = 0.75;

/** A press on an item. */
export interface ItemPress {
  event: paper.ToolEvent;
  hit: paper.HitResult;
  /** Copies are moved, and the items stay. */
  clone?: boolean;
  /** Adds to the selection, or takes from it. */
  multiselect?: boolean;
  doubleClicked?: boolean;
  /** Takes the item itself and not the group around it. */
  subselect?: boolean;
}

/** Selects what is pressed, and moves all that is selected. Add-ons read the fields and can put their own drag in place. */
export class MoveTool {
  /** What is moved, with the outline of its bounds. During a drag each has its start in its data, as `origPos`. */
  selectedItems: paper.Item[] = [];
  /** At the press. */
  selectionBounds: paper.Rectangle | null = null;
  firstDrag = false;
  /** Copies are an edit, moved or not. */
  private hasCloned = false;
  /** The outline that is moved as well. */
  boundsPath: BoundsGroup | null = null;
  private drag: (event: paper.ToolEvent) => void = this.moveItems;

  constructor(
    readonly mode: Mode,
    private readonly session: PaintSession,
  ) {}

  get selectionCenter(): paper.Point | null {
    return this.selectionBounds?.center ?? null;
  }

  onMouseDown(press: ItemPress): void {
    const { subselect = false, clone = false, multiselect = false, doubleClicked = false } = press;
    const root = rootItemOf(press.hit.item);
    const item = !subselect && (isCompoundPath(root) || isGroup(root)) ? root : press.hit.item;
    if (!item.selected) {
      if (!multiselect) deselectEverything(this.session.clearSelectedItems);
      this.select(item, true, subselect);
    } else if (doubleClicked) {
      if (!multiselect) {
        if (isPointText(item) && (this.mode === "SELECT" || this.mode === "RESHAPE")) {
          this.session.changeMode("TEXT");
          return;
        }
        deselectEverything(this.session.clearSelectedItems);
      }
      this.select(item, true, subselect, true);
    } else if (multiselect) this.select(item, false, subselect);

    if (clone) this.cloneSelection(subselect);
    const items = this.mode === "RESHAPE" ? selectedMovableItems() : selectedRootItems();
    this.selectionBounds = unitedBounds(items);
    this.selectedItems = this.boundsPath && items.length > 0 ? [...items, this.boundsPath] : items;
    this.firstDrag = true;
    this.drag = paintHooks.toolHooks.paintMove ?? this.moveItems;
    paintHooks.toolDown.send({ tool: this, kind: "move", event: press.event });
  }

  private select(item: paper.Item, selected: boolean, subselect: boolean, fully = false): void {
    if (subselect) {
      item.selected = false;
      if (fully) item.fullySelected = true;
      else item.selected = selected;
    } else setRootSelection(item, selected);
    this.session.setSelectedItems();
  }

  private cloneSelection(subselect: boolean): void {
    for (const item of subselect ? selectedMovableItems() : selectedRootItems()) {
      item.clone();
      setSelectedDeep(item, false);
      this.hasCloned = true;
    }
    this.session.setSelectedItems();
  }

  onMouseDrag(event: paper.ToolEvent): void {
    paintHooks.toolDrag.send({ tool: this, kind: "move", event });
    this.drag.call(this, event);
  }

  /**
   * The tool's own drag. Add-ons can say how far the pointer leads, and what an offset becomes that neither Shift nor the
   * mode keeps from snapping.
   */
  moveItems(
    event: paper.ToolEvent,
    snap = (offset: paper.Point) => this.snapToCenter(offset),
    reach = dragLimitBounds(isBitmapMode(this.mode)),
  ): void {
    if (!this.selectionBounds) return;
    let offset = clampPoint(event.point, reach).subtract(event.downPoint);
    if (event.modifiers.shift) offset = snapToAngle(offset);
    else if (this.mode !== "RESHAPE") offset = snap(offset);
    for (const item of this.selectedItems) {
      item.data.origPos ??= item.position;
      item.position = item.data.origPos.add(offset);
    }
    this.showCrosshair();
  }

  private snapToCenter(offset: paper.Point): paper.Point {
    const toCenter = artBoardCenter.subtract(this.selectionBounds!.center);
    const { x, y } = toCenter.subtract(offset).abs();
    return Math.max(x, y) < SNAP_DISTANCE / paper.view.zoom ? toCenter : offset;
  }

  /** Shows the rotation centre while the items are near it. */
  private showCrosshair(): void {
    const layer = dragCrosshairLayer();
    if (!layer) return;
    if (this.firstDrag) layer.visible = true;
    this.firstDrag = false;
    const distance = distanceToRectangle(artBoardCenter, unitedBounds(this.selectedItems)!) * paper.view.zoom;
    layer.opacity = CROSSHAIR_OPACITY * Math.max(0, 1 - distance / CROSSHAIR_DISTANCE);
  }

  onMouseUp(event: paper.ToolEvent): void {
    paintHooks.toolUp.send({ tool: this, kind: "move", event });
    let hasChanged = this.hasCloned;
    this.hasCloned = false;
    for (const { data, position } of this.selectedItems) {
      if (data.origPos && !position.equals(data.origPos)) hasChanged = true;
      delete data.origPos;
    }
    this.selectedItems = [];
    this.selectionBounds = null;
    const layer = dragCrosshairLayer();
    if (layer) layer.visible = false;
    if (hasChanged) this.session.onUpdateImage();
  }
}
