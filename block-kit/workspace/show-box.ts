import type * as Blockly from "blockly/core";

/** Between what is shown and the view's edge, in workspace units. */
const MARGIN = 20;

/** How far a view has to move along one axis to show a range, whose start counts more than its end. */
function wayTo(start: number, end: number, viewStart: number, viewEnd: number): number {
  const way = Math.max(0, end + MARGIN - viewEnd);
  return Math.min(way, start - MARGIN - viewStart);
}

/** Scrolls no farther than needed to bring something into view. */
export function showBox(workspace: Blockly.WorkspaceSvg, box: Blockly.utils.Rect): void {
  const { left, top, width, height } = workspace.getMetricsManager().getViewMetrics(true);
  const x = workspace.RTL
    ? -wayTo(-box.right, -box.left, -left - width, -left)
    : wayTo(box.left, box.right, left, left + width);
  const y = wayTo(box.top, box.bottom, top, top + height);
  const { scale, scrollX, scrollY } = workspace;
  if (x || y) workspace.scroll(scrollX - x * scale, scrollY - y * scale);
}
