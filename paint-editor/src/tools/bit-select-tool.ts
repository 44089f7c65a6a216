import { commitSelectionRaster } from "../bitmap/floating-selection.ts";
import { rasterItem } from "../canvas/layers.ts";
import { hitOptions, isBoundsHandle } from "../items/hit-test.ts";
import { isRaster } from "../items/kinds.ts";
import { selectedLeafItems } from "../items/selection.ts";
import type { PaintSession } from "../session/session.ts";
import { BoundingBoxTool } from "./bounding-box/bounding-box-tool.ts";
import { NudgeTool } from "./bounding-box/nudge-tool.ts";
import { PointerTool } from "./pointer-tool.ts";
import { SelectionBoxTool } from "./selection-box-tool.ts";

const TOLERANCE = 2;

/** Lifts a part of a bitmap costume, which floats above it until it is put down again. */
export class BitSelectTool extends PointerTool {
  readonly boundingBoxTool: BoundingBoxTool;
  readonly selectionBoxTool: SelectionBoxTool;
  private selectionBoxMode = false;
  /** What floats. */
  private selection: paper.Raster | null = null;

  constructor(private readonly session: PaintSession) {
    super();
    this.boundingBoxTool = new BoundingBoxTool("BIT_SELECT", session);
    this.selectionBoxTool = new SelectionBoxTool("BIT_SELECT", session);
    const nudgeTool = new NudgeTool("BIT_SELECT", this.boundingBoxTool, session);
    this.onKeyDown = nudgeTool.onKeyDown;
    this.onKeyUp = nudgeTool.onKeyUp;
    // The tool before may have put down what it had selected.
    session.setSelectedItems();
    this.onSelectionChanged(selectedLeafItems());
  }

  private getHitOptions() {
    return hitOptions(TOLERANCE, (item) => !item.data?.isHelperItem || isBoundsHandle(item));
  }

  onSelectionChanged(items: readonly paper.Item[]): void {
    this.boundingBoxTool.onSelectionChanged(items);
    if (this.selection && !this.selection.selected) this.commitSelection();
    const [only] = items;
    // Also what was pasted.
    if (!this.selection?.isInserted() && items.length === 1 && isRaster(only)) this.selection = only;
  }

  /** Puts down what floats, where it is. It looks the same afterwards, which is no undo step. */
  commitSelection(): void {
    const { selection } = this;
    this.selection = null;
    if (!selection?.isInserted()) return;
    commitSelectionRaster(selection, rasterItem());
    selection.remove();
    this.session.onUpdateImage(true);
  }

  override handleMouseDown(event: paper.ToolEvent): void {
    const { alt: clone, shift: multiselect } = event.modifiers;
    this.selectionBoxMode = !this.boundingBoxTool.onMouseDown(event, this.getHitOptions(), { clone, multiselect });
    if (!this.selectionBoxMode) return;
    this.commitSelection();
    // Nothing is left to add to.
    this.selectionBoxTool.onMouseDown(false);
  }
  override handleMouseMove(event: paper.ToolEvent): void {
    this.boundingBoxTool.onMouseMove(event, this.getHitOptions());
  }
  override handleMouseDrag(event: paper.ToolEvent): void {
    if (this.selectionBoxMode) this.selectionBoxTool.onMouseDrag(event);
    else this.boundingBoxTool.onMouseDrag(event);
  }
  override handleMouseUp(event: paper.ToolEvent): void {
    if (this.selectionBoxMode) this.selectionBoxTool.onMouseUpBitmap();
    else this.boundingBoxTool.onMouseUp(event, this.getHitOptions());
    this.selectionBoxMode = false;
  }

  override deactivateTool(): void {
    // A drag that is under way has the selection in hand.
    this.boundingBoxTool.deactivateTool();
    this.commitSelection();
    this.selectionBoxTool.deactivateTool();
  }
}
