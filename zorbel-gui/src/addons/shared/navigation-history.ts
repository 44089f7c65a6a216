import type { WorkspaceSvg } from "blockly/core";
import type { VirtualMachine } from "#runtime/vm.ts";
import { showCode } from "./show-code.ts";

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

/** Where the user has been. */
interface Visit extends View {
  /** The sprite whose blocks were shown. */
  targetId: string;
}

/** Views closer than this count as one. */
const NEAR = 64;
const isNear = (one: Visit, other: Visit) =>
  one.targetId === other.targetId && Math.hypot(one.left - other.left, one.top - other.top) < NEAR;

// One history for the page. The last visit of the first list is the current entry.
const back: Visit[] = [];
const forward: Visit[] = [];

/** Where the user has been in the code area, shared by all add-ons that jump about in it. */
export class NavigationHistory {
  constructor(
    private readonly vm: VirtualMachine,
    private readonly getWorkspace: () => WorkspaceSvg | null,
  ) {}

  private get view(): Visit | null {
    const workspace = this.getWorkspace();
    const targetId = this.vm.editingTarget?.id;
    if (!workspace || !targetId) return null;
    const { viewLeft, viewTop } = scrollMetrics(workspace);
    return { left: viewLeft, top: viewTop, targetId };
  }

  /** The last visit to a sprite that is still there. */
  private lastOf(visits: Visit[]): Visit | null {
    while (visits.length && !this.vm.runtime.getTargetById(visits.at(-1)!.targetId)) visits.pop();
    return visits.at(-1) ?? null;
  }

  /** Remembers the current view, unless it is the last one already. There is no way forward from then on. */
  storeView(): void {
    forward.length = 0;
    const { view } = this;
    const last = this.lastOf(back);
    if (view && !(last && isNear(view, last))) back.push(view);
  }

  peek(): View | null {
    return this.lastOf(back);
  }

  async goBack(): Promise<void> {
    const { view } = this;
    const last = this.lastOf(back);
    if (!view || !last) return;
    if (isNear(view, last) && back.length > 1) forward.push(back.pop()!);
    await this.show(this.lastOf(back) ?? last);
  }

  async goForward(): Promise<void> {
    const next = this.lastOf(forward);
    if (!next || !this.getWorkspace()) return;
    back.push(forward.pop()!);
    await this.show(next);
  }

  private async show(visit: Visit): Promise<void> {
    await showCode(visit.targetId);
    const workspace = this.getWorkspace();
    if (workspace) scrollTo(workspace, visit);
  }
}
