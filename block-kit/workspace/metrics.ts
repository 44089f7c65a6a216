import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { blocksIn } from "../blocks/build.ts";

type Region = Blockly.MetricsManager.ContainerRegion;

/** Height of a line and width of a script that were not drawn yet: a guess that drawing corrects. */
const LINE = 40;
const WIDTH = 300;

export interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

/** The box of a script; one that waits for its drawing is not drawn for that. */
export function roughBox(block: BlockSvg): Box {
  if (!block.deferredRenderPending_ || block.isMeasured_) return block.getBoundingRectangle();
  const { x, y } = block.getRelativeToSurfaceXY();
  block.roughHeight_ ??= blocksIn(block).reduce(
    (sum, { unread_, outputConnection }) => sum + (unread_?.height ?? (outputConnection ? 0 : LINE)),
    LINE,
  );
  const left = block.RTL ? x - WIDTH : x;
  return { left, top: y, right: left + WIDTH, bottom: y + block.roughHeight_ };
}

/**
 * Where the workspace lies on the screen and how far it scrolls: one view beyond the outermost blocks on each
 * side, so that any block can stand at the top left.
 */
export class MetricsManager extends Blockly.MetricsManager {
  /** Box of everything on the surface and those of the scripts, until something there changes. */
  private content: Box | null = null;
  private boxes: Map<BlockSvg, Box> | null = null;

  /** Something on the surface has another place or size. */
  forgetContent(): void {
    this.content = null;
    this.boxes = null;
  }

  /** Drawing has told how large a script is. */
  forgetBox(script: BlockSvg): void {
    this.boxes?.delete(script);
  }

  /** The box of a script, as scrolling and culling need it many times a frame. */
  boxOf(script: BlockSvg): Box {
    this.boxes ??= new Map();
    let box = this.boxes.get(script);
    if (!box) this.boxes.set(script, (box = roughBox(script)));
    return box;
  }

  /** Those of all scripts and comments. */
  private contentBoxes(): Box[] {
    return this.workspace_
      .getTopBoundedElements()
      .map((element) =>
        element instanceof Blockly.BlockSvg ? this.boxOf(element as BlockSvg) : element.getBoundingRectangle(),
      );
  }

  /** Whether a script or a comment can be seen: so much of it, in pixels, or all of it if it is smaller. */
  isAnythingInView(least: number): boolean {
    const view = this.getViewMetrics(true);
    const isSeen = (start: number, end: number, from: number, room: number): boolean =>
      Math.min(end, from + room) - Math.max(start, from) >= Math.min(end - start, least / this.workspace_.scale);
    return this.contentBoxes().some(
      ({ bottom, left, right, top }) =>
        isSeen(left, right, view.left, view.width) && isSeen(top, bottom, view.top, view.height),
    );
  }

  private contentBox(): Box {
    let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
    for (const box of this.contentBoxes()) {
      left = Math.min(left, box.left);
      top = Math.min(top, box.top);
      right = Math.max(right, box.right);
      bottom = Math.max(bottom, box.bottom);
    }
    return left > right ? { left: 0, top: 0, right: 0, bottom: 0 } : { left, top, right, bottom };
  }

  private toolboxWidth(): number {
    return this.workspace_.getToolbox()?.getWidth() ?? 0;
  }

  override getAbsoluteMetrics(): Blockly.MetricsManager.AbsoluteMetrics {
    return { left: this.workspace_.RTL ? 0 : this.toolboxWidth(), top: 0 };
  }

  override getViewMetrics(inWorkspaceUnits = false): Region {
    const { scale, scrollX, scrollY } = this.workspace_;
    const unit = inWorkspaceUnits ? scale : 1;
    const { width, height } = this.getSvgMetrics();
    return {
      width: (width - this.toolboxWidth()) / unit,
      height: height / unit,
      left: -scrollX / unit,
      top: -scrollY / unit,
    };
  }

  override getContentMetrics(inWorkspaceUnits = false): Region {
    const unit = inWorkspaceUnits ? 1 : this.workspace_.scale;
    this.content ??= this.contentBox();
    const { left, top, right, bottom } = this.content;
    return { left: left * unit, top: top * unit, width: (right - left) * unit, height: (bottom - top) * unit };
  }

  protected override getPaddedContent_(view: Region, content: Region) {
    return {
      left: content.left - view.width,
      top: content.top - view.height,
      right: content.left + content.width + view.width,
      bottom: content.top + content.height + view.height,
    };
  }

  /** For callers, content and scroll area are the same: positions of the scroll bars count from its edges. */
  override getMetrics(): Blockly.utils.Metrics {
    const metrics = super.getMetrics();
    metrics.contentLeft = metrics.scrollLeft;
    metrics.contentTop = metrics.scrollTop;
    metrics.contentWidth = metrics.scrollWidth;
    metrics.contentHeight = metrics.scrollHeight;
    return metrics;
  }
}
