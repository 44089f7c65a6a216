import type { WorkspaceSvg } from "blockly/core";
import type { CodeWorkspace } from "#block-kit/workspace/code-workspace.ts";
import { updateWorkspaceMetrics, type WorkspaceView } from "../../reducers/workspace-metrics.ts";
import type { CodeAreaContext } from "./workspace.ts";

/** Rest after the last scroll or zoom before the view is stored, in milliseconds. */
const REST = 500;
/** How much of scripts has to be in view that may be cut off, and their distance from its edges, in pixels. */
const GRIP = 40;
const MARGIN = 30;

/** Views count from the edge where reading starts, so that they fit every language. Works both ways. */
const fromStart = (workspace: WorkspaceSvg, scrollX: number): number =>
  workspace.RTL ? workspace.getMetrics().viewWidth - scrollX : scrollX;

export const viewOf = (workspace: WorkspaceSvg): WorkspaceView => ({
  scrollX: fromStart(workspace, workspace.scrollX),
  scrollY: workspace.scrollY,
  scale: workspace.scale,
});

export function showView(workspace: CodeWorkspace, view: WorkspaceView): void {
  Object.assign(workspace, view, { scrollX: fromStart(workspace, view.scrollX) });
  // How far the view may lie out depends on the scripts that are seen there.
  workspace.renderVisibleTopBlocks();
  workspace.resize();
}

/** For a view that nobody chose for these scripts: they would be cut off there, or seem to be lost. */
function bringScriptsIntoView(workspace: CodeWorkspace): void {
  const metrics = workspace.getMetricsManager();
  const content = metrics.getContentMetrics();
  if (content.width === 0) return;
  const view = metrics.getViewMetrics();
  const isSeen = (start: number, size: number, from: number, room: number): boolean => {
    const spare = size > room ? size - GRIP : 0;
    return start + spare >= from && start + size - spare <= from + room;
  };
  const isSeenAcross = isSeen(content.left, content.width, view.left, view.width);
  const isSeenDown = isSeen(content.top, content.height, view.top, view.height);
  const { scale, scrollX, scrollY } = viewOf(workspace);
  const beforeScripts = workspace.RTL ? content.left + content.width : -content.left;
  if (!isSeenAcross || !isSeenDown) {
    // What is seen of large ones may stand alone there, far from the others.
    showView(workspace, {
      scrollX: isSeenAcross && content.width <= view.width ? scrollX : MARGIN + beforeScripts,
      scrollY: isSeenDown && content.height <= view.height ? scrollY : MARGIN - content.top,
      scale,
    });
  }
  // Where there are scripts on all sides, there may be none in between, nor in the corners.
  const first = metrics.isAnythingInView(GRIP) ? null : workspace.getTopBlocks(true)[0];
  if (!first) return;
  const { x, y } = first.getRelativeToSurfaceXY();
  showView(workspace, {
    scrollX: MARGIN + (workspace.RTL ? x : -x) * scale,
    scrollY: MARGIN - y * scale,
    scale,
  });
}

/** For the view that the user has chosen for the scripts of another target. It stays unless it shows none of these. */
export function takeOverView(workspace: CodeWorkspace): void {
  if (!workspace.getMetricsManager().isAnythingInView(GRIP)) bringScriptsIntoView(workspace);
}

/** Remembers in the store where each target's code area was left. */
export class SavedViews {
  readonly #context: CodeAreaContext;
  /** The target whose scripts are on screen: the view is its own, whichever target is edited by now. */
  readonly #shownTarget: () => string | null;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** As it was last stored. The workspace goes back to its beginning while other scripts are loaded. */
  #lastView: WorkspaceView | null = null;
  #isDisposed = false;

  constructor(context: CodeAreaContext, shownTarget: () => string | null) {
    this.#context = context;
    this.#shownTarget = shownTarget;
    context.workspace.addChangeListener(({ type }) => {
      if (type !== "viewport_change") return;
      clearTimeout(this.#timer);
      this.#timer = setTimeout(() => this.flushWorkspaceMetrics(), REST);
    });
  }

  flushWorkspaceMetrics(): void {
    clearTimeout(this.#timer);
    const targetID = this.#shownTarget();
    if (!targetID || this.#isDisposed) return;
    const { store, workspace } = this.#context;
    const view = viewOf(workspace);
    const { scrollX, scrollY, scale } = view;
    this.#lastView = view;
    const stored = store.getState().zorbelGui.workspaceMetrics.targets[targetID];
    if (stored?.scrollX === scrollX && stored.scrollY === scrollY && stored.scale === scale) return;
    store.dispatch(updateWorkspaceMetrics({ targetID, scrollX, scrollY, scale }));
  }

  /**
   * A target that is seen for the first time takes over the view on screen as long as its scripts can be seen there, but
   * not that of another project.
   */
  restoreWorkspaceMetrics(isNewProject: boolean): void {
    const { store, workspace } = this.#context;
    const stored = store.getState().zorbelGui.workspaceMetrics.targets[this.#shownTarget() ?? ""];
    const scale = workspace.options.zoomOptions.startScale;
    const view = stored ?? (isNewProject ? { scrollX: 0, scrollY: 0, scale } : this.#lastView);
    if (view) showView(workspace, view);
    else workspace.renderVisibleTopBlocks();
    if (stored) return;
    if (view && view === this.#lastView) takeOverView(workspace);
    else bringScriptsIntoView(workspace);
    this.flushWorkspaceMetrics();
  }

  /** Whatever happens to the workspace from then on is not the user's doing. */
  dispose(): void {
    this.flushWorkspaceMetrics();
    this.#isDisposed = true;
  }
}
