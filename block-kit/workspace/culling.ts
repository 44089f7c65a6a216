import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { isBuilding } from "../blocks/build.ts";
import { topsOf } from "../blocks/unread.ts";
import { kit } from "../kit.ts";
import { isScrolling, isStretched } from "./glide.ts";
import { Observer } from "./observer.ts";
import { conceal } from "./rows.ts";

declare module "../kit.ts" {
  interface Kit {
    /** How far outside the view scripts are still shown, in screen pixels. */
    __pqOffscreenCullingScreenMargin?: number;
  }
}

export interface CullingWorkspace extends Blockly.WorkspaceSvg {
  offscreenTopBlockCullingEnabled_: boolean;
  deferBlockRendering_: boolean;
  intersectionCheckPendingAfterDrag_: boolean;
  /** Set while the view is about to change. */
  deferIntersectionChecks_: boolean;
  readonly intersectionObserver: Observer;
  setOffscreenTopBlockCullingEnabled(flag: boolean): void;
  renderVisibleTopBlocks(): void;
  queueIntersectionCheck(): void;
}

export interface CulledBlock extends BlockSvg {
  /** False while the script is hidden. */
  intersects_: boolean;
  setIntersects(flag: boolean): void;
  updateIntersectionObserver(): void;
}

const observers = new WeakMap<Blockly.WorkspaceSvg, Observer>();

const workspaceMembers = {
  offscreenTopBlockCullingEnabled_: false,
  deferBlockRendering_: false,
  intersectionCheckPendingAfterDrag_: false,
  deferIntersectionChecks_: false,

  setOffscreenTopBlockCullingEnabled(this: CullingWorkspace, flag: boolean): void {
    this.offscreenTopBlockCullingEnabled_ = flag;
    if (flag) {
      this.queueIntersectionCheck();
      return;
    }
    this.intersectionCheckPendingAfterDrag_ = false;
    for (const block of topsOf(this) as CulledBlock[]) block.setIntersects(true);
    this.renderVisibleTopBlocks();
  },

  renderVisibleTopBlocks(this: CullingWorkspace): void {
    this.intersectionObserver.checkForIntersections();
  },

  queueIntersectionCheck(this: CullingWorkspace): void {
    // What lies around the view serves until zooming rests.
    if (this.rendered && !isStretched(this)) this.intersectionObserver.queue();
  },
};

const blockMembers = {
  intersects_: true,

  setIntersects(this: CulledBlock, flag: boolean): void {
    if (flag === this.intersects_) return;
    this.intersects_ = flag;
    const root = this.getSvgRoot();
    root.style.display = flag ? "" : "none";
    // It may have been drawn outside the page.
    if (flag && !this.getParent() && !root.isConnected) this.workspace.getCanvas().append(root);
    conceal(this, flag ? "" : "all");
  },

  updateIntersectionObserver(this: CulledBlock): void {
    const workspace = this.workspace as unknown as CullingWorkspace;
    workspace.queueIntersectionCheck();
    if (!workspace.offscreenTopBlockCullingEnabled_) this.setIntersects(true);
  },
};

/** The view was drawn elsewhere, where other scripts lie. */
export function showScriptsInView(workspace: CullingWorkspace): void {
  if (isStretched(workspace)) return;
  // Both need a new drawing, so a scroll does them in one frame.
  if (isScrolling(workspace)) workspace.renderVisibleTopBlocks();
  else workspace.queueIntersectionCheck();
}

export function installCulling(): void {
  const { prototype } = Blockly.WorkspaceSvg;
  Object.assign(prototype, workspaceMembers);
  Object.defineProperty(prototype, "intersectionObserver", {
    configurable: true,
    get(this: CullingWorkspace) {
      let observer = observers.get(this);
      if (!observer) observers.set(this, (observer = new Observer(this)));
      return observer;
    },
  });
  const block = kit.BlockSvg.prototype;
  Object.assign(block, blockMembers);
  const { select, setParent } = block;
  // Only what stands in the page can have the focus.
  block.select = function (this: CulledBlock) {
    (this.workspace as CullingWorkspace).intersectionObserver.checkForIntersections(this);
    select.call(this);
  };
  block.setParent = function (this: CulledBlock, parent) {
    setParent.call(this, parent as never);
    if (isBuilding()) return;
    conceal(this, "");
    (this.workspace as CullingWorkspace).intersectionObserver.watch(this.getRootBlock());
    // A hidden script that becomes part of another one is shown or hidden with that.
    if (parent) this.setIntersects(true);
    else if (this.rendered) this.updateIntersectionObserver();
  };
}
