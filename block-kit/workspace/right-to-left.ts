import type * as Blockly from "blockly/core";

/** Width of each view when it was last measured. */
const widths = new WeakMap<Blockly.WorkspaceSvg, number>();
/** Those that were hidden from the start. */
const unseen = new WeakSet<Blockly.WorkspaceSvg>();

/** Scripts that begin at the right keep their distance from there when the view becomes wider or narrower. */
export function keepDistanceFromRight(workspace: Blockly.WorkspaceSvg): void {
  if (!workspace.RTL || workspace.isFlyout || !workspace.rendered) return;
  const { width } = workspace.getMetricsManager().getViewMetrics();
  const before = widths.get(workspace);
  // A hidden view has no width; it comes back with the one it had.
  if (width <= 0) return;
  widths.set(workspace, width);
  if (before) workspace.scrollX += width - before;
}

/**
 * The origin of a right-to-left workspace stands at the right edge of the first view, which a hidden element
 * gets only when it is shown.
 */
export function startAtRight(workspace: Blockly.WorkspaceSvg): void {
  if (!workspace.getCachedParentSvgSize().width) {
    unseen.add(workspace);
    return;
  }
  unseen.delete(workspace);
  // First the view learns of the palette, which has just come.
  workspace.resize();
  workspace.scrollX = workspace.getMetrics().viewWidth;
  workspace.resize();
  // Without scroll bars nobody else moves the drawing.
  if (!workspace.scrollbar) workspace.translate(workspace.scrollX, workspace.scrollY);
}

/** Whether its scripts still have to take their first place. */
export const isUnseen = (workspace: Blockly.WorkspaceSvg): boolean => unseen.has(workspace);
