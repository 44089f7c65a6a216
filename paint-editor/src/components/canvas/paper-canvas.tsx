import { Component } from "react";
import { artBoardBounds, artBoardCenter, CANVAS_SCALE, setArtBoardSize } from "../../canvas/art-board.ts";
import { bufferLayer, dropBuffer, redrawAll } from "../../canvas/buffered-layer.ts";
import { CostumeView } from "../../canvas/costume-view.ts";
import { recordItems, writeAhead } from "../../canvas/drawing-record.ts";
import { importing } from "../../canvas/importing.ts";
import {
  buildLayerStack,
  clearPaperCanvas,
  clearRaster,
  findLayerMarked,
  type LayerMark,
  paintingLayer,
  rasterItem,
  showBackgroundForFormat,
} from "../../canvas/layers.ts";
import { followOnePointer } from "../../canvas/one-pointer.ts";
import { drawingContext } from "../../canvas/raster-context.ts";
import "../../canvas/gradients.ts";
import { parseSvg, placeSvg } from "../../canvas/svg/import-svg.ts";
import { applyCanvasTheme, type CanvasTheme } from "../../canvas/theme.ts";
import { dragLimitBounds, fitViewToElement, resetViewZoom } from "../../canvas/view.ts";
import { type PaintHelpers, paintHooks, setMounted } from "../../hooks.ts";
import { highlightBoundsOf } from "../../items/highlights.ts";
import { deselectEverything } from "../../items/selection.ts";
import { paintLog } from "../../log.ts";
import paper from "../../paper.ts";
import { showSnapshot, takeUndoSnapshot } from "../../session/undo.ts";
import { clearPasteOffset } from "../../store/clipboard.ts";
import { type Format, isBitmap } from "../../store/enums.ts";
import { changeFormat } from "../../store/format.ts";
import type { PaintStore } from "../../store/paint-store.ts";
import { changeHoveredItem, changeSelectedItems, changeTextEditTarget } from "../../store/selection.ts";
import { clearUndo, resumeUndo, type UndoState } from "../../store/undo.ts";
import { resetZoomLevels } from "../../store/view.ts";
import styles from "./paper-canvas.module.css";

export interface CostumeImage {
  /** SVG text, or the address of a bitmap. */
  image?: string;
  /** "svg", "png" or "jpg". */
  imageFormat?: string;
  /** Another one means another costume. */
  imageId?: string;
  rotationCenterX?: number;
  rotationCenterY?: number;
  /** Pixels of a bitmap for each unit of the stage, two as a rule. */
  bitmapResolution?: number;
  /** Costumes with the same one share their zoom. */
  zoomLevelId?: string;
  /** What could be undone when the same drawing was open before. */
  steps?: UndoState;
}

export interface PaperCanvasProps extends CostumeImage {
  artBoard: { width: number; height: number };
  stage: { width: number; height: number };
  store: PaintStore;
  cursor: string;
  format: Format | null;
  theme: CanvasTheme;
  canvasRef(canvas: HTMLCanvasElement | null): void;
  fontInlineFn?(svg: string): string | Promise<string>;
}

const helpers: PaintHelpers = {
  highlightBoundsOf,
  findLayerMarked: (mark) => findLayerMarked(mark as LayerMark),
  getActionBounds: dragLimitBounds,
  bufferLayer,
  get artBoardBounds() {
    return artBoardBounds;
  },
  get artBoardCenter() {
    return artBoardCenter;
  },
};

/** The drawing surface. Opens the costume that it is given, and another one when `imageId` changes. */
export class PaperCanvas extends Component<PaperCanvasProps> {
  private canvas: HTMLCanvasElement | null = null;
  private readonly view = new CostumeView(this.props.store);
  private pendingImport: ReturnType<typeof setTimeout> | undefined;
  private loadingImage: HTMLImageElement | null = null;
  private writing = 0;
  /** The element also changes its size when the window does not, and its pixels on another screen. */
  private readonly sizes = new ResizeObserver(() => {
    fitViewToElement();
    paper.view.autoUpdate = true;
    paper.view.update();
  });
  /** Grows with each costume, so that a drawing that was read too late finds that it is no longer wanted. */
  private importCount = 0;

  private get dispatch() {
    return this.props.store.dispatch;
  }

  override componentDidMount(): void {
    const { artBoard, format, imageFormat, image, rotationCenterX, rotationCenterY, stage } = this.props;
    const { theme, zoomLevelId } = this.props;
    // Only now: an editor that had the place before this one may have finished its last edit on its own art board.
    const { isNewBoard, isNewStage } = setArtBoardSize(artBoard, stage);
    if (isNewStage) this.dispatch(resetZoomLevels());
    // It was made for another costume.
    if (isNewBoard) this.dispatch(clearPasteOffset());
    paper.setup(this.canvas!);
    setMounted({ scope: paper, helpers });
    paper.project.trackChanges = true;
    // The bars that come next take some of its room, so nothing is drawn before its size is told.
    paper.view.autoUpdate = false;
    paper.view.on("resize", this.view.handleResize);
    this.sizes.observe(this.canvas!, { box: "device-pixel-content-box" });
    resetViewZoom();
    if (zoomLevelId) this.view.chooseZoomLevel(zoomLevelId);
    else this.view.tellStore();
    this.canvas!.getContext("2d")!.imageSmoothingEnabled = false;
    this.canvas!.addEventListener("contextrestored", redrawAll);
    // The tools draw the bounds of the selection themselves.
    paper.settings.handleSize = 0;
    buildLayerStack(format);
    applyCanvasTheme(theme);
    this.forgetCostume();
    this.importImage(imageFormat, image, rotationCenterX, rotationCenterY);
  }

  override componentDidUpdate(previous: PaperCanvasProps): void {
    const { format, imageFormat, image, imageId, rotationCenterX, rotationCenterY, theme, zoomLevelId } = this.props;
    if (imageId !== previous.imageId) {
      this.switchCostume(imageFormat, image, rotationCenterX, rotationCenterY, previous.zoomLevelId, zoomLevelId);
    }
    if (format !== previous.format) showBackgroundForFormat(format);
    if (theme !== previous.theme) applyCanvasTheme(theme);
  }

  override componentWillUnmount(): void {
    this.sizes.disconnect();
    this.clearQueuedImport();
    this.setImporting(false);
    this.view.saveZoom();
    // The store would keep its steps, with all their pixels, until the next editor opens.
    this.forgetCostume();
    clearRaster();
    paper.project.layers.forEach(dropBuffer);
    paper.project.remove();
    this.canvas!.width = 0;
    setMounted(null);
  }

  /** Another costume's steps must not be undone into this one, also when the editor was closed in between. */
  private forgetCostume(): void {
    deselectEverything(() => this.dispatch(changeSelectedItems([])));
    this.dispatch(clearUndo());
    this.dispatch(changeHoveredItem(null));
    this.dispatch(changeTextEditTarget());
  }

  /** Nothing can be drawn while the costume is on its way. */
  private setImporting(isImporting: boolean): void {
    importing.current = isImporting;
    if (this.canvas) this.canvas.ariaBusy = String(isImporting);
  }

  switchCostume(
    format?: string,
    image?: string,
    centerX?: number,
    centerY?: number,
    oldZoomId?: string,
    newZoomId?: string,
  ): void {
    if (oldZoomId && oldZoomId !== newZoomId) this.view.saveZoom();
    if (newZoomId && oldZoomId !== newZoomId) this.view.chooseZoomLevel(newZoomId);
    // What the tools put down now is no edit of the costume that is coming.
    this.setImporting(true);
    this.forgetCostume();
    this.dispatch(clearPasteOffset());
    this.importImage(format, image, centerX, centerY);
  }

  /** Ends an import that is under way: its costume is no longer the one shown. */
  private clearQueuedImport(): void {
    this.importCount++;
    clearTimeout(this.pendingImport);
    cancelIdleCallback(this.writing);
    this.pendingImport = undefined;
    if (this.loadingImage) {
      this.loadingImage.onload = this.loadingImage.onerror = null;
      this.loadingImage.src = "";
      this.loadingImage = null;
    }
  }

  importImage(format?: string, image?: string, centerX?: number, centerY?: number): void {
    this.clearQueuedImport();
    this.setImporting(true);
    paintHooks.costumeLoading.send();
    const { steps } = this.props;
    if (steps) this.finishImport(showSnapshot(steps.stack[steps.pointer]!), steps);
    else if (!image) this.openEmpty("VECTOR_SKIP_CONVERT");
    else if (format === "jpg" || format === "png") this.importBitmap(image, centerX, centerY);
    else if (format === "svg") void this.importSvg(image, centerX, centerY);
    else {
      paintLog.error(`Didn't recognize format: ${format}. Use 'jpg', 'png' or 'svg'.`);
      this.openEmpty("VECTOR_SKIP_CONVERT");
    }
  }

  private openEmpty(format: Format): void {
    clearPaperCanvas();
    this.finishImport(format);
  }

  /** The drawing is that of the costume now. */
  private finishImport(format: Format, steps?: UndoState): void {
    this.dispatch(changeFormat(format));
    this.setImporting(false);
    if (steps) this.dispatch(resumeUndo(steps));
    else takeUndoSnapshot(this.props.store, format);
    this.pendingImport = this.recalibrateSize(() => {
      this.view.maybeZoomToFit(isBitmap(format));
      paintHooks.costumeLoaded.send();
      this.writeAhead();
    });
  }

  /** The first stroke would have to wait for all that is not yet written. */
  private writeAhead(recorded = recordItems()): void {
    cancelIdleCallback(this.writing);
    this.writing = requestIdleCallback((deadline) => {
      const isCurrent = this.canvas?.isConnected && !importing.current;
      if (isCurrent && !writeAhead(recorded, () => deadline.timeRemaining() > 2)) this.writeAhead(recorded);
    });
  }

  private importBitmap(address: string, centerX?: number, centerY?: number): void {
    this.dispatch(changeFormat("BITMAP_SKIP_CONVERT"));
    const image = new Image();
    this.loadingImage = image;
    image.onload = () => {
      this.loadingImage = null;
      clearPaperCanvas();
      const growth = CANVAS_SCALE / (this.props.bitmapResolution || CANVAS_SCALE);
      const center = new paper.Point(centerX ?? image.width / 2, centerY ?? image.height / 2).multiply(growth);
      const { x, y } = artBoardCenter.subtract(center);
      const context = drawingContext(rasterItem());
      context.imageSmoothingEnabled = growth < 1;
      context.drawImage(image, x, y, Math.round(image.width * growth), Math.round(image.height * growth));
      context.imageSmoothingEnabled = false;
      this.finishImport("BITMAP_SKIP_CONVERT");
    };
    image.onerror = () => {
      this.loadingImage = null;
      paintLog.error("The bitmap could not be loaded. The costume opens empty.");
      this.openEmpty("BITMAP_SKIP_CONVERT");
    };
    image.src = address;
  }

  private async importSvg(text: string, centerX?: number, centerY?: number): Promise<void> {
    this.dispatch(changeFormat("VECTOR_SKIP_CONVERT"));
    const current = this.importCount;
    const parsed = await parseSvg(text, this.props.fontInlineFn).catch((error: unknown) => void paintLog.error(error));
    if (current !== this.importCount) return;
    clearPaperCanvas();
    if (!parsed) {
      paintLog.error("SVG import failed:");
      paintLog.info(text);
    } else {
      const hasCenter = centerX !== undefined && centerY !== undefined;
      placeSvg(parsed, paintingLayer(), hasCenter ? new paper.Point(centerX, centerY) : null);
    }
    this.finishImport("VECTOR_SKIP_CONVERT");
  }

  /** Gives the view the size of its element once the page has its layout. */
  recalibrateSize(callback?: () => void): ReturnType<typeof setTimeout> {
    return setTimeout(() => {
      if (!paper.view?.element) return;
      fitViewToElement();
      callback?.();
    }, 0);
  }

  private readonly setCanvas = (canvas: HTMLCanvasElement | null): void => {
    this.canvas = canvas;
    if (canvas) followOnePointer(canvas);
    this.props.canvasRef(canvas);
  };

  override render() {
    return (
      <canvas
        className={styles.paperCanvas}
        ref={this.setCanvas}
        style={{ cursor: this.props.cursor }}
        {...{ resize: "true" }}
      />
    );
  }
}
