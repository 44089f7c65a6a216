import { bitmapWithSelection, floatingItem } from "../bitmap/floating-selection.ts";
import { type BitmapRecord, readBitmap } from "../canvas/bitmap-record.ts";
import { recordDrawing, writeAhead } from "../canvas/drawing-record.ts";
import { importing } from "../canvas/importing.ts";
import type { ItemRecord } from "../canvas/item-record.ts";
import { withoutGuides } from "../hooks.ts";
import { paintLog } from "../log.ts";
import paper from "../paper.ts";
import { type Format, isBitmap, isBitmapMode } from "../store/enums.ts";
import type { PaintStore } from "../store/paint-store.ts";
import { undoSnapshot } from "../store/undo.ts";
import { updateViewBounds } from "../store/view.ts";
import type { PaintHost } from "./host.ts";
import { writeBitmap, writeVector } from "./written-version.ts";

/** A version of the costume that is on its way to the host. */
interface Report {
  /** Works on it as long as there is time. Returns whether it can be handed over. */
  prepare(hasTime: () => boolean): boolean;
  handOver(): void;
}

/** How long a report can wait for a quiet moment at first, and between its steps, in milliseconds. */
const [MAX_WAIT, MAX_PAUSE] = [500, 50];
/** A step goes on for this long when there is no quiet moment. */
const MIN_STEP = 4;

const readCanvas = (canvas: HTMLCanvasElement): ImageData =>
  canvas.getContext("2d")!.getImageData(0, 0, canvas.width, canvas.height);

/**
 * Hands the costume on after each edit. The drawing is recorded at once, which is quick; storing it takes longer and waits
 * for a quiet moment, so that the next stroke can begin.
 */
export class ImageReports {
  private pending: Report | null = null;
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
    const json = withoutGuides(() => recordDrawing(asBitmap));
    if (asBitmap) this.handleUpdateBitmap(json.bitmap);
    else this.handleUpdateVector(json.items);
    if (!skipSnapshot) this.store.dispatch(undoSnapshot({ json, paintEditorFormat: asBitmap ? "BITMAP" : "VECTOR" }));
    this.store.dispatch(updateViewBounds(paper.view.matrix));
  }

  private handleUpdateVector(recorded: readonly ItemRecord[]): void {
    const { imageId } = this.host();
    this.report({
      prepare: (hasTime) => writeAhead(recorded, hasTime),
      handOver: () => {
        const { text, centreX, centreY } = writeVector(recorded);
        this.host().onUpdateImage(true, text, centreX, centreY, imageId);
      },
    });
  }

  private handleUpdateBitmap(recorded: BitmapRecord): void {
    const { imageId } = this.host();
    // What floats above the bitmap may be elsewhere a moment later.
    const whole = floatingItem() ? readCanvas(bitmapWithSelection()) : null;
    this.report({
      prepare: () => true,
      handOver: () => {
        const { image, centreX, centreY } = writeBitmap(whole ?? readBitmap(recorded)!);
        this.host().onUpdateImage(false, image, centreX, centreY, imageId);
      },
    });
  }

  /** Only the newest version counts. */
  private report(report: Report): void {
    this.pending = report;
    this.schedule(MAX_WAIT);
  }

  private schedule(timeout: number): void {
    cancelIdleCallback(this.idle);
    this.idle = requestIdleCallback(
      (deadline) => {
        const end = performance.now() + MIN_STEP;
        const hasTime = () => deadline.timeRemaining() > 2 || performance.now() < end;
        if (this.pending?.prepare(hasTime)) this.flush();
        else this.schedule(MAX_PAUSE);
      },
      { timeout },
    );
  }

  flush(): void {
    const { pending } = this;
    this.pending = null;
    cancelIdleCallback(this.idle);
    pending?.handOver();
  }
}
