import type { WorkspaceSvg } from "blockly/core";
import type { BlockSvg } from "#block-kit/blocks/block-svg.ts";
import type { Kit } from "#block-kit/kit.ts";
import type { Target } from "#runtime/model/target.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { AddonPublicAPI } from "../api.ts";
import { flashBlock } from "./flash-block.ts";
import { NavigationHistory, scrollMetrics, scrollTo, type View } from "./navigation-history.ts";
import { showCode } from "./show-code.ts";

/** Names a block of any sprite, so that it can be shown while another sprite is edited. */
export class BlockRef {
  readonly targetId: string;
  readonly id: string;

  constructor(target: { id: string }, block: { id: string }) {
    this.targetId = target.id;
    this.id = block.id;
  }
}

/** So much of the view is for the block, whatever covers it, in pixels. */
const LEAST_VIEW = 96;

/** How far a block may lie in the margin and still count as in view, in pixels. */
const TOLERANCE = 4;

/** Brings blocks into view, whatever sprite they belong to. */
export class WorkspaceNavigator {
  blockly: Kit | null = null;
  readonly vm: VirtualMachine;
  /** Room between the view's corner and a block that was jumped to, in pixels. */
  offsetX = 32;
  offsetY = 32;
  readonly navigationHistory: NavigationHistory;

  constructor(
    readonly addon: AddonPublicAPI["addon"],
    /** So many pixels of the view are covered where scripts begin, by then: windows of sprites differ. */
    private readonly covered = () => 0,
  ) {
    const { traps } = addon.tab;
    this.vm = traps.vm;
    this.navigationHistory = new NavigationHistory(this.vm, () => this.getWorkspace());
    void traps.getBlockly().then((kit) => {
      this.blockly = kit;
    });
  }

  getEditingTarget(): Target | null {
    return this.vm.editingTarget;
  }

  setEditingTarget(id: string): void {
    if (this.getEditingTarget()?.id !== id) this.vm.setEditingTarget(id);
  }

  /** The code area, also while a dialog has a workspace of its own. */
  getWorkspace(): WorkspaceSvg | null {
    return this.blockly?.getCodeWorkspace() ?? null;
  }

  /** For a reporter the statement around it. */
  getTopOfStackFor(block: BlockSvg): BlockSvg {
    let top = block;
    for (let outer: BlockSvg | null = block; outer; outer = outer.getSurroundParent() as BlockSvg | null) {
      top = outer;
      if (!outer.outputConnection) break;
    }
    return top;
  }

  /** Takes a reference, a block, or the id of a block that is on screen. The block flashes. */
  async scrollBlockIntoView(wanted: BlockRef | BlockSvg | string): Promise<void> {
    const { navigationHistory: history, vm } = this;
    const targetId = wanted instanceof BlockRef ? wanted.targetId : undefined;
    // The sprite may have been deleted since.
    if (targetId !== undefined && !vm.runtime.getTargetById(targetId)) return;
    const isElsewhere = targetId !== undefined && targetId !== vm.editingTarget?.id;
    if (isElsewhere) history.storeView();
    await showCode(targetId);
    const workspace = this.getWorkspace();
    const id = typeof wanted === "string" ? wanted : wanted.id;
    const block = workspace?.getBlockById(id) as BlockSvg | null | undefined;
    if (!workspace || !block) return;
    const view = this.viewFor(workspace, block);
    if (view && !isElsewhere) history.storeView();
    if (view) scrollTo(workspace, view);
    if (view || isElsewhere) history.storeView();
    this.blockly!.hideChaff();
    flashBlock(block);
  }

  /** Where to scroll for a block: its script at the side where scripts begin, its stack at the top. Null: it is in view. */
  private viewFor(workspace: WorkspaceSvg, block: BlockSvg): View | null {
    const { scale, RTL: isRtl } = workspace;
    const { viewLeft, viewTop, viewWidth, viewHeight } = scrollMetrics(workspace);
    const side = block.getRootBlock().getRelativeToSurfaceXY().x * scale;
    const top = this.getTopOfStackFor(block).getRelativeToSurfaceXY().y * scale;
    const begin = isRtl ? viewLeft + viewWidth - side : side - viewLeft;
    const offsetX = Math.max(this.offsetX, Math.min(this.covered() + this.offsetX, viewWidth - LEAST_VIEW));
    const isInView =
      begin >= offsetX - TOLERANCE &&
      begin + block.width * scale <= viewWidth &&
      top - viewTop >= this.offsetY - TOLERANCE &&
      top - viewTop + block.height * scale <= viewHeight;
    if (isInView) return null;
    return { left: isRtl ? side + offsetX - viewWidth : side - offsetX, top: top - this.offsetY };
  }
}
