import { liftPixels } from "../bitmap/floating-selection.ts";
import { guideLayer } from "../canvas/layers.ts";
import { applyGuideStyle } from "../items/highlights.ts";
import { selectItemsInRect } from "../items/select-in-rectangle.ts";
import { deselectEverything, selectedLeafItems } from "../items/selection.ts";
import paper from "../paper.ts";
import type { PaintSession } from "../session/session.ts";
import type { Mode } from "../store/enums.ts";
import { changeSelectedItems } from "../store/selection.ts";

/** Length of each dash in pixels of the screen. */
const DASH = 3;

/** Draws a rubber band, and selects what it takes: items or points of a drawing, or pixels of a bitmap. */
export class SelectionBoxTool {
  private selectionRect: paper.Path | null = null;

  constructor(
    private readonly mode: Mode,
    private readonly session: PaintSession,
  ) {}

  /** With `multiselect` the selection is added to. */
  onMouseDown(multiselect: boolean): void {
    if (!multiselect) deselectEverything(this.session.clearSelectedItems);
  }

  onMouseDrag(event: paper.ToolEvent): void {
    this.selectionRect?.remove();
    const { zoom } = paper.view;
    // Lines of one pixel are sharp in the middle of a pixel.
    const shift = 0.5 / zoom;
    const rectangle = new paper.Path.Rectangle({
      from: event.downPoint.add(shift),
      to: event.point.add(shift),
      insert: false,
    });
    applyGuideStyle(rectangle);
    rectangle.strokeColor = new paper.Color("#aaaaaa");
    rectangle.dashArray = [DASH / zoom, DASH / zoom];
    rectangle.data = { isRectSelect: true, isHelperItem: true };
    guideLayer().addChild(rectangle);
    this.selectionRect = rectangle;
  }

  private takeRectangle(): paper.Path | null {
    const rectangle = this.selectionRect;
    rectangle?.remove();
    this.selectionRect = null;
    return rectangle;
  }

  onMouseUpVector(): void {
    const rectangle = this.takeRectangle();
    if (!rectangle) return;
    selectItemsInRect(rectangle, this.mode);
    this.session.setSelectedItems();
  }

  /** The costume still looks the same, so there is nothing to report. */
  onMouseUpBitmap(): void {
    const rectangle = this.takeRectangle();
    if (!rectangle || !liftPixels(rectangle.bounds)) return;
    // The bitmap select tool takes its image for an item of a drawing.
    this.session.dispatch(changeSelectedItems(selectedLeafItems()));
  }

  deactivateTool(): void {
    this.takeRectangle();
  }
}
