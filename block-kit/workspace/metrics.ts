import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";

type Region = Blockly.MetricsManager.ContainerRegion;

/** Height of a line and width of a script that were not drawn yet: a guess that drawing corrects. */
const LINE = 40;
const WIDTH = 300;

/** The box of a script; one that waits for its drawing is not drawn for that. */
export function roughBox(block: BlockSvg): { left: number; top: number; right: number; bottom: number } {
  if (!block.deferredRenderPending_) return block.getBoundingRectangle();
  const { x, y } = block.getRelativeToSurfaceXY();
  block.roughHeight_ ??= LINE * block.getDescendants(false).filter((each) => !each.outputConnection).length + LINE;
  const left = block.RTL ? x - WIDTH : x;
  return { left, top: y, right: left + WIDTH, bottom: y + block.roughHeight_ };
}

/**
 * Where the workspace lies on the screen and how far it scrolls: one view beyond the outermost blocks on each
 * side, so that any block can stand at the top left.
 */
export class MetricsManager extends Blockly.MetricsManager {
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
    let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
    for (const element of this.workspace_.getTopBoundedElements()) {
      const box = element instanceof Blockly.BlockSvg ? roughBox(element as BlockSvg) : element.getBoundingRectangle();
      left = Math.min(left, box.left);
      top = Math.min(top, box.top);
      right = Math.max(right, box.right);
      bottom = Math.max(bottom, box.bottom);
    }
    if (left > right) [left, top, right, bottom] = [0, 0, 0, 0];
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
