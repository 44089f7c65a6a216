import { brushStamp, stampStart } from "../../bitmap/brush-stamp.ts";
import { needsMaskedFill } from "../../bitmap/masked-fill.ts";
import { artBoardBounds } from "../../canvas/art-board.ts";
import { markAsGuide } from "../../canvas/guides.ts";
import { guideLayer, makeCanvas } from "../../canvas/layers.ts";
import { imageItem } from "../../items/raster-item.ts";
import paper from "../../paper.ts";
import type { PaintSession } from "../../session/session.ts";
import { PointerTool } from "../pointer-tool.ts";

/** What a brush leaves where it is pressed. */
interface Mark {
  size: number;
  color: string | null;
  preview: HTMLCanvasElement;
  /** Opaque, where the colour is put on at the end. */
  stamp: HTMLCanvasElement;
}

/** A tool that draws by setting one mark beside the other. Between presses the mark lies under the pointer. */
export abstract class StampTool extends PointerTool {
  private lastMark: Mark | null = null;
  private cursorPreview: paper.Raster | null = null;

  constructor(protected readonly session: PaintSession) {
    super();
  }

  /** As the user has set them now. */
  protected abstract readonly brush: { size: number; color: string | null; isErasing?: boolean };

  protected get mark(): Mark {
    const { color, isErasing } = this.brush;
    const size = Math.max(1, Math.trunc(this.brush.size));
    if (this.lastMark?.size !== size || this.lastMark.color !== color) {
      const preview = brushStamp(size, color, isErasing);
      const stamp = needsMaskedFill(color) ? brushStamp(size, "black") : preview;
      this.lastMark = { size, color, preview, stamp };
    }
    return this.lastMark;
  }

  override handleMouseMove({ point }: paper.ToolEvent): void {
    this.hideCursor();
    const { preview, size } = this.mark;
    const corner = new paper.Point(stampStart(point.x, size), stampStart(point.y, size));
    this.cursorPreview = this.show(preview, corner);
    this.cursorPreview.data.isHelperItem = true;
  }

  override handleMouseLeave(): void {
    this.hideCursor();
  }

  protected hideCursor(): void {
    this.cursorPreview?.remove();
    this.cursorPreview = null;
  }

  /** An empty sheet over the costume for what is being drawn. */
  protected showSheet(): paper.Raster {
    return this.show(makeCanvas(), artBoardBounds.topLeft);
  }

  private show(canvas: HTMLCanvasElement, corner: paper.Point): paper.Raster {
    const image = imageItem(canvas, corner);
    markAsGuide(image);
    guideLayer().addChild(image);
    return image;
  }

  override deactivateTool(): void {
    this.hideCursor();
  }
}
