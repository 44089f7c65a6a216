import { commitItemToRaster } from "../../bitmap/floating-selection.ts";
import { paintingLayer, rasterItem } from "../../canvas/layers.ts";
import { applyStyleToItem } from "../../colors/apply-style.ts";
import type { ColorStyle } from "../../colors/color-style-reducer.ts";
import { boxOfDrag } from "../../geometry/constrain.ts";
import { hitOptions, isBoundsHandle } from "../../items/hit-test.ts";
import { deselectEverything } from "../../items/selection.ts";
import paper from "../../paper.ts";
import type { PaintSession } from "../../session/session.ts";
import type { Mode } from "../../store/enums.ts";
import { BoundingBoxTool } from "../bounding-box/bounding-box-tool.ts";
import { NudgeTool } from "../bounding-box/nudge-tool.ts";
import { PointerTool } from "../pointer-tool.ts";

const TOLERANCE = 2;

export type ShapeKind = "ellipse" | "rectangle";

export interface ShapeLook {
  style: ColorStyle;
  filled: boolean;
  /** Of an outline, in pixels of the bitmap. */
  thickness: number;
}

/**
 * Draws ovals or rectangles into bitmap costumes. The last one floats above the costume, where it can be moved and given
 * other colours, until it is no longer selected.
 */
export class BitShapeTool extends PointerTool {
  readonly boundingBoxTool: BoundingBoxTool;
  /** The press is on the selection. */
  private isBoundingBoxMode = false;
  private shape: paper.Shape | null = null;

  constructor(
    mode: Mode,
    private readonly kind: ShapeKind,
    private readonly session: PaintSession,
    private look: ShapeLook,
  ) {
    super();
    this.boundingBoxTool = new BoundingBoxTool(mode, session);
    const nudgeTool = new NudgeTool(mode, this.boundingBoxTool, session);
    this.onKeyDown = nudgeTool.onKeyDown;
    this.onKeyUp = nudgeTool.onKeyUp;
  }

  private getHitOptions() {
    return hitOptions(TOLERANCE, (item) => isBoundsHandle(item) || item.selected);
  }

  /** The shape that floats. Undo and the clipboard may have taken it out of the drawing. */
  private get floating(): paper.Shape | null {
    return this.shape?.isInserted() ? this.shape : null;
  }

  setLook(look: ShapeLook): void {
    const before = this.look;
    this.look = look;
    if (!this.floating || this.active) return;
    this.styleShape(this.floating);
    // Colours are reported by whoever chooses them, once they are chosen.
    if (look.filled !== before.filled || look.thickness !== before.thickness) this.session.onUpdateImage();
  }

  /** Keeps the outline as wide as the costume's pixels make it at the present zoom. */
  onZoom(): void {
    if (this.floating) this.fitStrokeToZoom(this.floating);
  }

  private fitStrokeToZoom(shape: paper.Shape): void {
    const { zoom } = paper.view;
    shape.strokeWidth *= zoom / (shape.data.zoomLevel || zoom);
    shape.data.zoomLevel = zoom;
  }

  private styleShape(shape: paper.Shape): void {
    const { filled, style, thickness } = this.look;
    const strokeWidth = filled ? 0 : thickness * paper.view.zoom;
    applyStyleToItem(shape, { fillColor: filled ? style : null, strokeColor: filled ? null : style, strokeWidth });
    shape.data.zoomLevel = paper.view.zoom;
  }

  /**
   * A shape that is selected alone is taken over. The look is that of the selection, which the controls show: a gradient
   * that was turned with its shape stays so.
   */
  onSelectionChanged(items: readonly paper.Item[], look: ShapeLook): void {
    this.boundingBoxTool.onSelectionChanged(items);
    this.look = look;
    const { floating } = this;
    const [item] = items;
    if (!floating && items.length === 1 && item instanceof paper.Shape && item.type === this.kind) {
      this.fitStrokeToZoom(item);
      this.shape = item;
    } else if (floating && !floating.selected && !this.active) this.commit();
  }

  override handleMouseDown(event: paper.ToolEvent): void {
    this.isBoundingBoxMode = this.boundingBoxTool.onMouseDown(event, this.getHitOptions());
    if (this.isBoundingBoxMode) return;
    this.commit();
    deselectEverything(this.session.clearSelectedItems);
  }

  override handleMouseMove(event: paper.ToolEvent): void {
    this.boundingBoxTool.onMouseMove(event, this.getHitOptions());
  }

  override handleMouseDrag(event: paper.ToolEvent): void {
    if (this.isBoundingBoxMode) return void this.boundingBoxTool.onMouseDrag(event);
    const box = boxOfDrag(event);
    this.shape?.remove();
    this.shape =
      this.kind === "ellipse"
        ? new paper.Shape.Ellipse({ rectangle: box, insert: false } as object)
        : new paper.Shape.Rectangle({ rectangle: box, strokeJoin: "round", insert: false } as object);
    this.shape.strokeScaling = false;
    this.styleShape(this.shape);
    paintingLayer().addChild(this.shape);
  }

  override handleMouseUp(event: paper.ToolEvent): void {
    if (this.isBoundingBoxMode) return void this.boundingBoxTool.onMouseUp(event, this.getHitOptions());
    const { shape } = this;
    if (!shape) return;
    const { width, height } = shape.size as paper.Size;
    if (width * height < TOLERANCE / paper.view.zoom) {
      shape.remove();
      this.shape = null;
      return;
    }
    shape.selected = true;
    this.session.setSelectedItems();
    this.session.onUpdateImage();
  }

  /** Draws the shape into the costume, which looks the same afterwards. */
  private commit(): void {
    const { floating } = this;
    this.shape = null;
    if (!floating) return;
    commitItemToRaster(floating, rasterItem());
    floating.remove();
  }

  override deactivateTool(): void {
    // A drag that is under way has the shape in hand, or has not finished it.
    this.boundingBoxTool.deactivateTool();
    if (this.active && !this.isBoundingBoxMode) this.shape?.remove();
    this.commit();
  }
}
