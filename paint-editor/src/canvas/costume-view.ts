import { opaqueBounds } from "../bitmap/pixels.ts";
import { getAllRootItems } from "../items/walk.ts";
import { paintLog } from "../log.ts";
import paper from "../paper.ts";
import type { PaintStore } from "../store/paint-store.ts";
import { isMatrix, saveZoomLevel, setZoomLevelId, updateViewBounds, type ViewMatrix } from "../store/view.ts";
import { centerOffset } from "./art-board.ts";
import { rasterItem } from "./layers.ts";
import { keepViewInWorkspace, resetViewZoom, resizeCrosshairs, updateWorkspaceToFollowView } from "./view.ts";

const MAX_FIT = 8;

/** Views are saved as seen from here: the canvas may have another size when the costume comes back. */
const viewMiddle = () => new paper.Point(paper.view.viewSize).divide(2);

/** Moves what a view shows, by pixels of the screen. */
const movedOnScreen = (view: paper.Matrix, by: paper.Point) => view.prepend(new paper.Matrix(1, 0, 0, 1, by.x, by.y));

/** What is seen of the costumes. Each sprite comes back as it was left, and a small drawing that is new comes nearer. */
export class CostumeView {
  /** What the view does when the costume is there: nothing, fit it, or return to a saved matrix. */
  private shouldZoomToFit: boolean | ViewMatrix = false;

  constructor(private readonly store: PaintStore) {}

  /** The store gets to know what is seen. */
  tellStore(): void {
    this.store.dispatch(updateViewBounds(paper.view.matrix));
  }

  saveZoom(): void {
    // The view is still that of the sprite before.
    if (this.shouldZoomToFit) return;
    const { matrix } = paper.view;
    if (!isMatrix(matrix)) paintLog.warn("Not a matrix: ", matrix);
    const saved = new paper.Matrix(matrix).translate(centerOffset());
    this.store.dispatch(saveZoomLevel(movedOnScreen(saved, viewMiddle().negate())));
  }

  chooseZoomLevel(id: string): void {
    this.shouldZoomToFit = (this.store.getState().zorbelPaint.zoomLevels[id] as ViewMatrix | undefined) ?? true;
    this.store.dispatch(setZoomLevelId(id));
  }

  /** The costume is there, and the view has its size. */
  maybeZoomToFit(isBitmapCostume: boolean): void {
    const target = this.shouldZoomToFit;
    this.shouldZoomToFit = false;
    if (typeof target === "object") {
      const { a, b, c, d, tx, ty } = target;
      const saved = new paper.Matrix(a, b, c, d, tx, ty).translate(centerOffset().negate());
      paper.view.matrix = movedOnScreen(saved, viewMiddle());
      // Where other views have been meanwhile, the next scroll would lead back there.
      updateWorkspaceToFollowView();
      resizeCrosshairs();
    } else if (target) {
      resetViewZoom();
      this.fitView(isBitmapCostume);
    }
    this.tellStore();
  }

  /** Brings a small drawing nearer. */
  private fitView(isBitmapCostume: boolean): void {
    const { view } = paper;
    const bounds = isBitmapCostume
      ? new paper.Rectangle(opaqueBounds(rasterItem().context))
      : getAllRootItems().reduce<paper.Rectangle | null>((all, item) => all?.unite(item.bounds) ?? item.bounds, null);
    if (!bounds?.width || !bounds.height) {
      paintLog.warn("No bounds!");
      return;
    }
    const shown = isBitmapCostume ? bounds.expand(50) : bounds;
    const { clientWidth, clientHeight } = view.element;
    const share = view.zoom * Math.max((1.5 * shown.width) / clientWidth, (1.5 * shown.height) / clientHeight);
    if (share >= 1) return;
    view.center = shown.center;
    view.zoom /= Math.max(share, 1 / MAX_FIT);
    resizeCrosshairs();
    keepViewInWorkspace();
  }

  readonly handleResize = ({ delta }: { delta: paper.Size }): void => {
    // What was in the middle stays there.
    movedOnScreen(paper.view.matrix, new paper.Point(delta).divide(2));
    keepViewInWorkspace();
    this.tellStore();
  };
}
