/*
 * Each press on the canvas goes one of two ways: to the bounding box tool if that takes it, or
 * else to a rubber band, and the drag and release that follow go the same way. Moves without a
 * press only light up the item below the pointer, and that light goes out on a press, a change of
 * the selection, leaving the canvas or a change of tools. The constructor first turns the
 * selection into one of whole items, then sets the bounds around it.
 */
import { hitOptions, isBoundsHandle } from "../items/hit-test.ts";
import { isCompoundPathChild, rootItemOf } from "../items/kinds.ts";
import { selectedLeafItems, setRootSelection } from "../items/selection.ts";
import type { PaintSession } from "../session/session.ts";
import { BoundingBoxTool } from "./bounding-box/bounding-box-tool.ts";
import { NudgeTool } from "./bounding-box/nudge-tool.ts";
import { findHoveredHit, HoverHighlight } from "./hover-highlight.ts";
import { PointerTool } from "./pointer-tool.ts";
import { SelectionBoxTool } from "./selection-box-tool.ts";

const TOLERANCE = 2;

/** Selects whole items of a drawing, and moves, scales and turns them. */
export class SelectTool extends PointerTool {
  readonly boundingBoxTool: BoundingBoxTool;
  readonly selectionBoxTool: SelectionBoxTool;
  /** A rubber band is being drawn. */
  private selectionBoxMode = false;
  private readonly hover: HoverHighlight;

  constructor(session: PaintSession) {
    super();
    this.boundingBoxTool = new BoundingBoxTool("SELECT", session);
    this.selectionBoxTool = new SelectionBoxTool("SELECT", session);
    this.hover = new HoverHighlight(session);
    const nudgeTool = new NudgeTool("SELECT", this.boundingBoxTool, session);
    this.onKeyDown = nudgeTool.onKeyDown;
    this.onKeyUp = nudgeTool.onKeyUp;
    // Another tool may have left a part of a group selected.
    for (const item of selectedLeafItems()) {
      // Only root items count here: a child of a compound path, or an item inside a group, is
      // handed on with its root in view.
      if (isCompoundPathChild(item) || rootItemOf(item) !== item) setRootSelection(item, true, true);
    }
    // Told only after the loop, so that the session and the bounds get the selection as it finally
    // is.
    session.setSelectedItems();
    this.boundingBoxTool.setSelectionBounds();
  }

  onSelectionChanged(items: readonly paper.Item[]): void {
    // Keys select and move what the pointer rests on.
    this.hover.show(null);
    this.boundingBoxTool.onSelectionChanged(items);
  }

  getHitOptions() {
    // Helper items are passed over, except the handles of the bounds, which could not be pulled
    // otherwise.
    return hitOptions(TOLERANCE, (item) => !item.data?.isHelperItem || isBoundsHandle(item));
  }

  override handleMouseDown(event: paper.ToolEvent): void {
    this.hover.show(null);
    const { alt: clone, shift: multiselect } = event.modifiers;
    const press = { clone, multiselect, doubleClicked: this.isDoubleClick };
    // The answer tells whether the press was taken. Only one that was not begins a band, which
    // clears the selection unless Shift is held.
    this.selectionBoxMode = !this.boundingBoxTool.onMouseDown(event, this.getHitOptions(), press);
    if (this.selectionBoxMode) this.selectionBoxTool.onMouseDown(multiselect);
  }

  override handleMouseMove(event: paper.ToolEvent): void {
    const options = this.getHitOptions();
    const hit = findHoveredHit(event.point, options);
    this.hover.show(hit && rootItemOf(hit.item));
    this.boundingBoxTool.onMouseMove(event, options);
  }

  override handleMouseLeave(): void {
    this.hover.show(null);
  }

  override handleMouseDrag(event: paper.ToolEvent): void {
    if (this.selectionBoxMode) this.selectionBoxTool.onMouseDrag(event);
    else this.boundingBoxTool.onMouseDrag(event);
  }

  override handleMouseUp(event: paper.ToolEvent): void {
    if (this.selectionBoxMode) this.selectionBoxTool.onMouseUpVector();
    else this.boundingBoxTool.onMouseUp(event, this.getHitOptions());
    this.selectionBoxMode = false;
  }

  override deactivateTool(): void {
    this.hover.show(null);
    this.boundingBoxTool.deactivateTool();
    this.selectionBoxTool.deactivateTool();
  }
}
