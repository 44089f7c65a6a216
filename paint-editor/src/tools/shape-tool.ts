/*
 * A drag becomes a new shape unless its press hits the selection or a handle, in which case the
 * bounding box tool gets the whole gesture. The shape is made anew at each step in the guide
 * layer, and joins the drawing only on release. There it is selected, then told to the session,
 * then reported as an edit, so that the report already finds it selected. What kind of shape it is
 * depends on the outline function alone.
 */
import { guideLayer, paintingLayer } from "../canvas/layers.ts";
import { applyStyleToItem } from "../colors/apply-style.ts";
import { boxOfDrag } from "../geometry/constrain.ts";
import { hitOptions, isBoundsHandle } from "../items/hit-test.ts";
import { deselectEverything } from "../items/selection.ts";
import paper from "../paper.ts";
import type { PaintSession } from "../session/session.ts";
import type { Mode } from "../store/enums.ts";
import type { PaintState } from "../store/reducer.ts";
import { BoundingBoxTool } from "./bounding-box/bounding-box-tool.ts";
import { NudgeTool } from "./bounding-box/nudge-tool.ts";
import { PointerTool } from "./pointer-tool.ts";
import { prepareShapeColors } from "./prepare-colors.ts";

const TOLERANCE = 2;

/** Makes the path of a shape that fills a box. It need not be inserted. */
export type Outline = (box: paper.Rectangle, paint: PaintState) => paper.Path;

/** Draws shapes of one kind. The last one stays selected, so that it can be moved and pulled at once. */
export class ShapeTool extends PointerTool {
  readonly boundingBoxTool: BoundingBoxTool;
  /** The press is on the selection. */
  private isBoundingBoxMode = false;
  private shape: paper.Path | null = null;

  constructor(
    mode: Mode,
    private readonly outline: Outline,
    private readonly session: PaintSession,
  ) {
    super();
    this.boundingBoxTool = new BoundingBoxTool(mode, session);
    const nudgeTool = new NudgeTool(mode, this.boundingBoxTool, session);
    this.onKeyDown = nudgeTool.onKeyDown;
    this.onKeyUp = nudgeTool.onKeyUp;
  }

  onSelectionChanged(items: readonly paper.Item[]): void {
    this.boundingBoxTool.onSelectionChanged(items);
  }

  private getHitOptions() {
    // Items that are not selected are not hit, so a new shape can be begun on top of them.
    return hitOptions(TOLERANCE, (item) => isBoundsHandle(item) || item.selected);
  }

  override handleMouseDown(event: paper.ToolEvent): void {
    this.isBoundingBoxMode = this.boundingBoxTool.onMouseDown(event, this.getHitOptions());
    if (this.isBoundingBoxMode) return;
    deselectEverything(this.session.clearSelectedItems);
    prepareShapeColors(this.session);
  }

  override handleMouseMove(event: paper.ToolEvent): void {
    this.boundingBoxTool.onMouseMove(event, this.getHitOptions());
  }

  override handleMouseDrag(event: paper.ToolEvent): void {
    if (this.isBoundingBoxMode) return void this.boundingBoxTool.onMouseDrag(event);
    // Without this, each step of the drag would leave an outline of its own in the guide layer.
    this.shape?.remove();
    this.shape = this.outline(boxOfDrag(event), this.session.state);
    applyStyleToItem(this.shape, this.session.state.color);
    // The drawing below need not be drawn anew at every step.
    guideLayer().addChild(this.shape);
  }

  override handleMouseUp(event: paper.ToolEvent): void {
    if (this.isBoundingBoxMode) return void this.boundingBoxTool.onMouseUp(event, this.getHitOptions());
    const { shape } = this;
    // Forgotten before the checks below, so that the early return for a tiny shape leaves no
    // reference to it either.
    this.shape = null;
    if (!shape) return;
    // It leaves the guide layer whether it is kept or not. At a zoom of 0.5, an area below 2 / 0.5
    // = 4 square units is dropped.
    shape.remove();
    // A click leaves nothing behind.
    if (Math.abs(shape.area) < TOLERANCE / paper.view.zoom) return;
    paintingLayer().addChild(shape);
    shape.selected = true;
    this.session.setSelectedItems();
    this.session.onUpdateImage();
  }

  override deactivateTool(): void {
    // A change of tools during a drag must not leave the unfinished shape behind.
    this.shape?.remove();
    this.boundingBoxTool.deactivateTool();
  }
}
