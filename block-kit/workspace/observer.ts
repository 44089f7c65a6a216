import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { drawAside, drawNow, drawRow, measureScript } from "../blocks/build.ts";
import { readAhead, readBand, readSome, standInsOf, topsOf } from "../blocks/unread.ts";
import { kit } from "../kit.ts";
import type { CulledBlock, CullingWorkspace } from "./culling.ts";
import { drawAgainSoon, isGliding, isScrolling } from "./glide.ts";
import { MetricsManager, roughBox } from "./metrics.ts";
import { commandsOf, concealAgain, isLong, showAllRows, showRows } from "./rows.ts";

/** How far outside the view scripts are drawn and shown, in screen pixels. */
const MARGIN = 480;
/** Time that drawing ahead may take of a frame while the view moves, and of a rest, in milliseconds. */
const BUSY = 4;
const REST = 8;
/** Between two frames. */
const FRAME = 16;
/** Between two such rests. */
const PAUSE = 50;

interface Box {
  left: number;
  top: number;
  right: number;
  bottom: number;
}

const touches = (one: Box, other: Box): boolean =>
  one.left <= other.right && one.right >= other.left && one.top <= other.bottom && one.bottom >= other.top;

/** The view and so many screen pixels around it, in workspace units. */
function areaOf(workspace: Blockly.WorkspaceSvg, pixels: number): Box {
  const { left, top, width, height } = workspace.getMetricsManager().getViewMetrics(true);
  const margin = pixels / workspace.scale;
  return { left: left - margin, top: top - margin, right: left + width + margin, bottom: top + height + margin };
}

/** The blocks that must stay in the page, since they are selected or edited, with all that lead to them. */
function blocksInUse(workspace: Blockly.WorkspaceSvg, wanted?: BlockSvg): Set<BlockSvg> {
  const selected = Blockly.common.getSelected();
  // The popup of a field, or the value bubble of a block.
  const owner: unknown = Blockly.DropDownDiv.getOwner();
  const edited = owner instanceof Blockly.Field ? owner.getSourceBlock() : owner;
  const found = new Set<BlockSvg>();
  for (const block of [selected, edited, wanted]) {
    if (!(block instanceof Blockly.BlockSvg) || block.workspace !== workspace) continue;
    for (let each: BlockSvg | null = block as BlockSvg; each; each = each.getParent()) found.add(each);
  }
  return found;
}

/** What can be drawn by itself: a short script, or a command of a long one. */
interface Piece {
  block: BlockSvg;
  isRow: boolean;
  /** Whether it can be seen now. */
  isInView: boolean;
}

/**
 * Decides which scripts of a workspace, and which rows of long ones, stand in the page, and draws what is missing
 * there: what is in view at once, the rest little by little.
 */
export class Observer {
  observing: BlockSvg[] = [];
  intersectionCheckQueued = false;
  intersectionCheckFrame_ = 0;
  /** Scripts of which some rows may be hidden. */
  private shortened: ReadonlySet<BlockSvg> = new Set();
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly workspace: CullingWorkspace) {}

  queue(): void {
    if (this.intersectionCheckQueued) return;
    this.intersectionCheckQueued = true;
    this.intersectionCheckFrame_ = requestAnimationFrame(() => this.checkForIntersections());
  }

  /** Shows and draws what is to be seen, among it `wanted` wherever that is. */
  checkForIntersections(wanted?: BlockSvg): void {
    this.stop();
    const { workspace } = this;
    if (!workspace.rendered || workspace.deferIntersectionChecks_) return;
    const isMoving = isScrolling(workspace) || isGliding(workspace);
    const missing = this.arrange(wanted);
    this.draw(missing.filter(({ isInView }) => isInView));
    // The margin is for views that move, and comes in a few steps; while they rest, it can wait for a moment.
    const margin = missing.filter(({ isInView }) => !isInView);
    if (isMoving && !this.draw(margin, performance.now() + BUSY)) drawAgainSoon(workspace);
    if (this.observing.some((script) => script.deferredRenderPending_)) this.drawAhead();
  }

  /** Shows what is near the view, hides the rest, and tells what is not drawn yet of the former. */
  private arrange(wanted?: BlockSvg): Piece[] {
    const { workspace } = this;
    const area = areaOf(workspace, kit.__pqOffscreenCullingScreenMargin ?? MARGIN);
    const view = areaOf(workspace, 0);
    const inUse = blocksInUse(workspace, wanted);
    const metrics = workspace.getMetricsManager();
    const boxOf = metrics instanceof MetricsManager ? (script: BlockSvg) => metrics.boxOf(script) : roughBox;
    const pieces: Piece[] = [];
    const shortened = new Set<BlockSvg>();
    this.observing = topsOf(workspace);
    for (const script of this.observing as CulledBlock[]) {
      const isKept = script.isDragged_ || inUse.has(script);
      const isNear = isKept || touches(boxOf(script), area);
      if (workspace.offscreenTopBlockCullingEnabled_) script.setIntersects(isNear);
      if (!isNear) {
        if (this.shortened.has(script)) shortened.add(script);
        continue;
      }
      const isInView = isKept || touches(boxOf(script), view);
      if (isLong(script)) {
        measureScript(script);
        if (isInView) readBand(script, view);
        shortened.add(script);
        const seen = (top: number, height: number) => isInView && top <= view.bottom && top + height >= view.top;
        for (const { block, top } of showRows(script, area, inUse)) {
          pieces.push({ block, isRow: true, isInView: seen(top, block.height) || inUse.has(block) });
        }
      } else {
        if (this.shortened.has(script)) showAllRows(script);
        if (script.deferredRenderPending_) pieces.push({ block: script, isRow: false, isInView });
      }
    }
    this.shortened = shortened;
    return pieces;
  }

  /** Draws until the time is over and tells whether it was enough; the scroll area follows once, at the end. */
  private draw(pieces: readonly Piece[], end = Number.POSITIVE_INFINITY): boolean {
    if (!pieces.length) return true;
    const { workspace } = this;
    const dragging = workspace.isDragging();
    if (!dragging) workspace.setResizesEnabled(false);
    let drawn = 0;
    let hasRead = false;
    for (; drawn < pieces.length && performance.now() < end; drawn++) {
      const { block, isRow } = pieces[drawn];
      if (block.unread_) {
        // The next look finds these commands, and others behind them.
        hasRead = readSome(block, areaOf(workspace, kit.__pqOffscreenCullingScreenMargin ?? MARGIN)) || hasRead;
        continue;
      }
      if (isRow) drawRow(block);
      else drawNow(block);
      concealAgain(block);
    }
    if (!dragging) workspace.setResizesEnabled(true);
    return drawn === pieces.length && !hasRead;
  }

  /** Draws the rest little by little, so that scrolling there finds it ready. */
  private drawAhead(): void {
    if (this.timer !== undefined) return;
    const { workspace } = this;
    this.timer = setTimeout(
      () => {
        this.timer = undefined;
        if (!workspace.rendered) return;
        if (workspace.currentGesture_) return this.drawAhead();
        if (isGliding(workspace)) {
          this.prepare(performance.now() + BUSY);
          return this.drawAhead();
        }
        const end = performance.now() + REST;
        const isDone = this.draw(this.arrange(), end) && readAhead(workspace, end) && this.drawFar(end);
        if (!isDone) this.drawAhead();
      },
      isGliding(workspace) || standInsOf(workspace)?.size ? FRAME : PAUSE,
    );
  }

  /**
   * Draws hidden scripts that may come into view next. While the drawing moves as one picture, a change of anything
   * that can be seen would have it painted anew.
   */
  private prepare(end: number): void {
    const { workspace } = this;
    const area = areaOf(workspace, 2 * (kit.__pqOffscreenCullingScreenMargin ?? MARGIN));
    const waiting = (this.observing as CulledBlock[]).filter(
      (script) => script.deferredRenderPending_ && !script.getSvgRoot().parentNode && touches(roughBox(script), area),
    );
    for (const script of waiting) {
      if (performance.now() >= end) return;
      if (!isLong(script)) drawAside(script);
    }
  }

  /** Draws what is far from the view; true when nothing is left. */
  private drawFar(end: number): boolean {
    for (const script of this.observing) {
      if (!script.deferredRenderPending_) continue;
      const rows = isLong(script) ? [...commandsOf(script)].filter(({ initialized }) => !initialized) : null;
      if (!rows) {
        if (!this.draw([{ block: script, isRow: false, isInView: false }], end)) return false;
        continue;
      }
      measureScript(script);
      const pieces = rows.map((block): Piece => ({ block, isRow: true, isInView: false }));
      if (!this.draw(pieces, end)) return false;
      script.deferredRenderPending_ = false;
    }
    return true;
  }

  /** Some blocks of a script have come from another one, where they may have been hidden. */
  watch(script: BlockSvg): void {
    if (this.shortened.size) this.shortened = new Set([...this.shortened, script]);
  }

  stop(): void {
    cancelAnimationFrame(this.intersectionCheckFrame_);
    this.intersectionCheckFrame_ = 0;
    this.intersectionCheckQueued = false;
  }

  dispose(): void {
    this.stop();
    clearTimeout(this.timer);
    this.observing = [];
    this.shortened = new Set();
  }
}
