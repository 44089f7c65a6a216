import type { WorkspaceSvg } from "blockly/core";

/** The view's corner in the workspace's scroll coordinates, in pixels. */
export interface View {
  left: number;
  top: number;
}

export interface ScrollMetrics {
  viewLeft: number;
  viewTop: number;
  viewWidth: number;
  viewHeight: number;
  /** Where the scroll area begins. */
  contentLeft: number;
  contentTop: number;
}

export const scrollMetrics = (workspace: WorkspaceSvg): ScrollMetrics =>
  workspace.getMetrics() as unknown as ScrollMetrics;

export function scrollTo(workspace: WorkspaceSvg, { left, top }: View): void {
  const { contentLeft, contentTop } = scrollMetrics(workspace);
  workspace.scrollbar?.set(left - contentLeft, top - contentTop, true);
}

/** Views closer than this count as one. */
const NEAR = 64;
const isNear = (one: View, other: View) => Math.hypot(one.left - other.left, one.top - other.top) < NEAR;

// One history for the page. The last view of the first list is the current entry.
const back: View[] = [];
const forward: View[] = [];

/** Where the user has been in the code area, shared by all add-ons that jump about in it. */
export class NavigationHistory {
  constructor(private readonly getWorkspace: () => WorkspaceSvg | null) {}

  private get view(): View | null {
    const workspace = this.getWorkspace();
    if (!workspace) return null;
    const { viewLeft, viewTop } = scrollMetrics(workspace);
    return { left: viewLeft, top: viewTop };
  }

  /** Remembers the current view, unless it is the last one already. There is no way forward from then on. */
  storeView(): void {
    forward.length = 0;
    const { view } = this;
    const last = this.peek();
    if (view && !(last && isNear(view, last))) back.push(view);
  }

  peek(): View | null {
    return back.at(-1) ?? null;
  }

  goBack(): void {
    const { view } = this;
    const last = this.peek();
    if (!view || !last) return;
    if (isNear(view, last) && back.length > 1) forward.push(back.pop()!);
    scrollTo(this.getWorkspace()!, this.peek()!);
  }

  goForward(): void {
    const workspace = this.getWorkspace();
    const next = workspace && forward.pop();
    if (!next) return;
    back.push(next);
    scrollTo(workspace, next);
  }
}
