import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { drawNow } from "../blocks/build.ts";
import { kit } from "../kit.ts";
import { isGliding, isScrolling, isStretched } from "./glide.ts";
import { MetricsManager, roughBox } from "./metrics.ts";

declare module "../kit.ts" {
  interface Kit {
    /** How far outside the view scripts are still shown, in screen pixels. */
    __pqOffscreenCullingScreenMargin?: number;
  }
}

const MARGIN = 480;
/** Time that far scripts may take of a rest to be drawn ahead, in milliseconds. */
const REST = 8;
/** Between two such rests. */
const PAUSE = 50;

/** Which scripts a culling workspace looks at, and whether it is about to. */
class Observer {
  observing: BlockSvg[] = [];
  intersectionCheckQueued = false;
  intersectionCheckFrame_ = 0;
  /** Some scripts were not drawn yet. */
  isBehind = false;
  private drawing: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly workspace: CullingWorkspace) {}

  queue(): void {
    if (this.intersectionCheckQueued) return;
    this.intersectionCheckQueued = true;
    this.intersectionCheckFrame_ = requestAnimationFrame(() => this.checkForIntersections());
  }

  /** Scripts may have come that wait for their drawing. */
  catchUp(): void {
    this.isBehind = true;
    this.checkForIntersections();
  }

  /** Shows the scripts near the view, drawing those that never were, and hides the others while culling is on. */
  checkForIntersections(): void {
    this.stop();
    const { workspace } = this;
    const hidesOthers = workspace.offscreenTopBlockCullingEnabled_;
    if (!workspace.rendered || workspace.deferIntersectionChecks_ || !(hidesOthers || this.isBehind)) return;
    if (workspace.currentGesture_?.isDragging() && !workspace.isFlyout) {
      workspace.intersectionCheckPendingAfterDrag_ = true;
    }
    this.observing = workspace.getTopBlocks(false) as BlockSvg[];
    const near = isNear(workspace);
    const visible = (this.observing as CulledBlock[]).filter((block) => near(block) || isInUse(block));
    // The margin is for views that move; while they rest, it can wait for a moment.
    const isMoving = isScrolling(workspace) || isGliding(workspace);
    const inView = isMoving ? () => true : isNear(workspace, 0);
    const fresh = visible.filter((block) => block.deferredRenderPending_ && (inView(block) || isInUse(block)));
    if (fresh.length) drawAll(workspace, fresh);
    if (hidesOthers) {
      const shown = new Set(visible);
      for (const block of this.observing as CulledBlock[]) block.setIntersects(shown.has(block));
    }
    this.isBehind = this.observing.some((block) => block.deferredRenderPending_);
    if (this.isBehind) this.drawAhead();
  }

  /** Draws the rest little by little, so that scrolling there finds it ready. */
  private drawAhead(): void {
    if (this.drawing !== undefined) return;
    this.drawing = setTimeout(() => {
      this.drawing = undefined;
      const { workspace } = this;
      if (!workspace.rendered) return;
      if (workspace.currentGesture_ || isGliding(workspace)) return this.drawAhead();
      const scripts = (workspace.getTopBlocks(false) as CulledBlock[]).filter((block) => block.deferredRenderPending_);
      const near = isNear(workspace);
      const waiting = [...scripts.filter(near), ...scripts.filter((block) => !near(block))];
      if (workspace.offscreenTopBlockCullingEnabled_) {
        for (const block of waiting) block.setIntersects(near(block) || isInUse(block));
      }
      this.isBehind = drawAll(workspace, waiting, performance.now() + REST) < waiting.length;
      if (this.isBehind) this.drawAhead();
    }, PAUSE);
  }

  stop(): void {
    cancelAnimationFrame(this.intersectionCheckFrame_);
    this.intersectionCheckFrame_ = 0;
    this.intersectionCheckQueued = false;
  }

  dispose(): void {
    this.stop();
    clearTimeout(this.drawing);
    this.observing = [];
  }
}

/** Draws scripts until the time is over and tells how many; the scroll area follows once, at the end. */
function drawAll(workspace: CullingWorkspace, scripts: BlockSvg[], end = Number.POSITIVE_INFINITY): number {
  const dragging = workspace.isDragging();
  if (!dragging) workspace.setResizesEnabled(false);
  let drawn = 0;
  while (drawn < scripts.length && performance.now() < end) drawNow(scripts[drawn++]);
  if (!dragging) workspace.setResizesEnabled(true);
  return drawn;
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

interface CulledBlock extends BlockSvg {
  /** False while the script is hidden. */
  intersects_: boolean;
  setIntersects(flag: boolean): void;
  updateIntersectionObserver(): void;
}

interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

const touches = (one: Box, other: Box): boolean =>
  one.left <= other.right && one.right >= other.left && one.top <= other.bottom && one.bottom >= other.top;

/** Tells whether a script lies in the view or less than a margin outside of it, in screen pixels. */
function isNear(
  workspace: Blockly.WorkspaceSvg,
  screenMargin = kit.__pqOffscreenCullingScreenMargin ?? MARGIN,
): (script: BlockSvg) => boolean {
  const metrics = workspace.getMetricsManager();
  const { left, top, width, height } = metrics.getViewMetrics(true);
  const margin = screenMargin / workspace.scale;
  const area = { left: left - margin, top: top - margin, right: left + width + margin, bottom: top + height + margin };
  const boxOf = metrics instanceof MetricsManager ? (script: BlockSvg) => metrics.boxOf(script) : roughBox;
  return (script) => touches(boxOf(script), area);
}

/** Scripts that are dragged, selected or edited stay, wherever they are. */
function isInUse(top: BlockSvg): boolean {
  const selected = Blockly.common.getSelected();
  // The popup of a field, or the value bubble of a block.
  const owner: unknown = Blockly.DropDownDiv.getOwner();
  const edited = owner instanceof Blockly.Field ? owner.getSourceBlock() : owner;
  return (
    top.getSvgRoot().closest(".blocklyBlockDragSurface") !== null ||
    (selected instanceof Blockly.BlockSvg && selected.getRootBlock() === top) ||
    (edited instanceof Blockly.BlockSvg && edited.getRootBlock() === top)
  );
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
    for (const block of this.getTopBlocks(false) as CulledBlock[]) block.setIntersects(true);
    this.intersectionObserver.catchUp();
  },

  renderVisibleTopBlocks(this: CullingWorkspace): void {
    this.intersectionObserver.checkForIntersections();
  },

  queueIntersectionCheck(this: CullingWorkspace): void {
    if (this.offscreenTopBlockCullingEnabled_ || this.intersectionObserver.isBehind) this.intersectionObserver.queue();
  },
};

const blockMembers = {
  intersects_: true,

  setIntersects(this: CulledBlock, flag: boolean): void {
    if (flag === this.intersects_) return;
    this.intersects_ = flag;
    this.getSvgRoot().style.display = flag ? "" : "none";
  },

  updateIntersectionObserver(this: CulledBlock): void {
    const workspace = this.workspace as unknown as CullingWorkspace;
    if (workspace.offscreenTopBlockCullingEnabled_) workspace.queueIntersectionCheck();
    else this.setIntersects(true);
  },
};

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
  const { translate, dispose, resizeContents } = prototype;
  // Called after every change of a block's place or size, though it does nothing while many change.
  prototype.resizeContents = function () {
    const metrics = this.getMetricsManager();
    if (metrics instanceof MetricsManager) metrics.forgetContent();
    resizeContents.call(this);
  };
  prototype.translate = function (this: CullingWorkspace, x, y) {
    translate.call(this, x, y);
    // What lies around the view serves until zooming rests.
    if (isStretched(this)) return;
    // Both need a new drawing, so a scroll does them in one frame.
    if (isScrolling(this)) this.renderVisibleTopBlocks();
    else this.queueIntersectionCheck();
  };
  prototype.dispose = function (this: CullingWorkspace) {
    this.intersectionObserver.dispose();
    dispose.call(this);
  };

  const block = kit.BlockSvg.prototype;
  Object.assign(block, blockMembers);
  const { select, setParent } = block;
  // Only what stands in the page can have the focus.
  block.select = function (this: CulledBlock) {
    const script = this.getRootBlock();
    if (script.deferredRenderPending_) drawNow(script);
    select.call(this);
  };
  block.setParent = function (this: CulledBlock, parent) {
    setParent.call(this, parent as never);
    // A hidden script that becomes part of another one is shown or hidden with that.
    if (parent) this.setIntersects(true);
    else if (this.rendered) this.updateIntersectionObserver();
  };
}
