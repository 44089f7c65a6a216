import * as Blockly from "blockly/core";
import { gliding } from "../workspace/glide.ts";

/** Scrolls a workspace by its background. Many moves of the pointer within one frame scroll once. */
export class WorkspaceDragger {
  /** Measures at the beginning; the content does not change while its background is dragged. */
  startDragMetrics_: Blockly.MetricsManager.ContainerRegion & { contentLeft: number; contentTop: number };
  private readonly startScrollXY_: Blockly.utils.Coordinate;
  private pendingDragFrame_ = 0;
  private pendingScrollUpdate_: { x: number; y: number } | null = null;

  constructor(readonly workspace_: Blockly.WorkspaceSvg) {
    const scroll = workspace_.getMetricsManager().getScrollMetrics();
    this.startDragMetrics_ = { ...scroll, contentLeft: scroll.left, contentTop: scroll.top };
    this.startScrollXY_ = new Blockly.utils.Coordinate(workspace_.scrollX, workspace_.scrollY);
  }

  startDrag(): void {
    this.workspace_.getInjectionDiv()?.classList.add("blocklyWsDragging");
  }

  drag(delta: Blockly.utils.Coordinate): void {
    const { contentLeft, contentTop } = this.startDragMetrics_;
    const { x, y } = Blockly.utils.Coordinate.sum(this.startScrollXY_, delta);
    this.updateScroll_(-x - contentLeft, -y - contentTop);
  }

  /** Scrolls in the next frame so that the view's corner lies there, counted from the corner of the content. */
  updateScroll_(x: number, y: number): void {
    this.pendingScrollUpdate_ = { x, y };
    this.pendingDragFrame_ ||= requestAnimationFrame(() => this.flushDrag_());
  }

  flushDrag_(): void {
    const { workspace_: workspace, pendingScrollUpdate_: place } = this;
    cancelAnimationFrame(this.pendingDragFrame_);
    this.pendingDragFrame_ = 0;
    this.pendingScrollUpdate_ = null;
    if (!place || !workspace.rendered) return;
    const { contentLeft, contentTop } = this.startDragMetrics_;
    // A palette learns of its place through its scroll bar.
    if (workspace.isFlyout) workspace.scrollbar?.setY(place.y);
    else gliding(workspace, () => workspace.scroll(-place.x - contentLeft, -place.y - contentTop));
  }

  endDrag(delta: Blockly.utils.Coordinate): void {
    this.drag(delta);
    this.flushDrag_();
    this.dispose();
  }

  dispose(): void {
    cancelAnimationFrame(this.pendingDragFrame_);
    this.pendingDragFrame_ = 0;
    this.pendingScrollUpdate_ = null;
    this.workspace_.getInjectionDiv()?.classList.remove("blocklyWsDragging");
  }
}
