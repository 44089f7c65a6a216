import { bitmapWithSelection } from "../bitmap/floating-selection.ts";
import { findOpaqueBounds } from "../bitmap/pixels.ts";
import { artBoardCenter } from "../canvas/art-board.ts";
import { drawnItems, writeItems } from "../canvas/drawing-record.ts";
import { drawnBounds } from "../canvas/drawn-bounds.ts";
import { importing } from "../canvas/importing.ts";
import { exportSvg } from "../canvas/svg/export-svg.ts";
import { withoutGuides } from "../hooks.ts";
import { paintLog } from "../log.ts";
import paper from "../paper.ts";
import { type Format, isBitmap, isBitmapMode } from "../store/enums.ts";
import type { PaintStore } from "../store/paint-store.ts";
import { updateViewBounds } from "../store/view.ts";
import type { PaintHost } from "./host.ts";
import { takeUndoSnapshot } from "./undo.ts";

/**
 * Hands the costume on after each edit. The drawing is recorded at once, which is quick; storing it takes longer and waits
 * for a quiet moment, so that the next stroke can begin.
 */
export class ImageReports {
  private pending: (() => void) | null = null;
  private idle = 0;

  constructor(
    private readonly store: PaintStore,
    private readonly host: () => PaintHost,
  ) {}

  handleUpdateImage(skipSnapshot: boolean, format?: Format): void {
    if (importing.current) {
      paintLog.warn("ignoring image update: still importing.");
      return;
    }
    const asBitmap = format ? isBitmap(format) : isBitmapMode(this.store.getState().zorbelPaint.mode);
    withoutGuides(() => (asBitmap ? this.handleUpdateBitmap() : this.handleUpdateVector()));
    if (!skipSnapshot) takeUndoSnapshot(this.store, asBitmap ? "BITMAP" : "VECTOR");
    this.store.dispatch(updateViewBounds(paper.view.matrix));
  }

  private handleUpdateVector(): void {
    const items = writeItems();
    const bounds = drawnBounds(drawnItems());
    const { imageId } = this.host();
    this.report(() => {
      const { text, rotationCenterX, rotationCenterY } = exportSvg(items, bounds);
      this.host().onUpdateImage(true, text, rotationCenterX, rotationCenterY, imageId);
    });
  }

  private handleUpdateBitmap(): void {
    const canvas = bitmapWithSelection();
    const context = canvas.getContext("2d")!;
    const { x, y, width, height } = findOpaqueBounds(context.getImageData(0, 0, canvas.width, canvas.height));
    const pixels = context.getImageData(x, y, width || 1, height || 1);
    const { imageId } = this.host();
    const center = artBoardCenter;
    this.report(() => this.host().onUpdateImage(false, pixels, center.x - x, center.y - y, imageId));
  }

  /** Only the newest version counts. */
  private report(hand: () => void): void {
    this.pending = hand;
    cancelIdleCallback(this.idle);
    this.idle = requestIdleCallback(() => this.flush(), { timeout: 500 });
  }

  flush(): void {
    const hand = this.pending;
    this.pending = null;
    cancelIdleCallback(this.idle);
    hand?.();
  }
}
