import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { drawAside, drawNow, drawRow, measureScript } from "../blocks/build.ts";
import { makeBand, readAhead, readBand, readSome, topsOf } from "../blocks/unread.ts";
import { commandsOf, isLong } from "../blocks/walk.ts";
import { kit } from "../kit.ts";
import type { CulledBlock, CullingWorkspace } from "./culling.ts";
import { isGliding, isScrolling, noteMargin } from "./glide.ts";
import { type Box, MetricsManager, roughBox } from "./metrics.ts";
import { concealAgain, showAllRows, showRows } from "./rows.ts";

/** How far outside the view scripts are drawn and shown, in screen pixels. */
const MARGIN = 480;
/** What lies so near to a resting view comes into the page together with it, since the view may move at any moment. */
const CLOSE = 180;
/** The same while the view moves: whatever changes in the page, the browser goes through all that is there. */
const MOVING = 100;
/** Time that drawing ahead may take of a frame, in milliseconds. */
const SLICE = 5;
/** From the beginning of a frame, when the next one must not wait; what is left of it serves to draw ahead. */
const SHARE = 9;
/** Even where frames begin late, so that not too much is missing in the end. */
const LEAST = 5;
/** So far ahead of a moving view scripts are drawn. */
const FRAMES_AHEAD = 16;
/** What it reaches earlier than this cannot wait for a frame that leaves time. */
const FRAMES_SOON = 3;
/** Height of the scripts that come into the page at a time, in workspace units. */
const AT_A_TIME = 300;
/** The same for a view that rests. */
const AT_REST = 1500;
/**
 * What is in view is drawn at once up to this height of all its scripts together. Far zoomed out it may be many times as
 * much; then the others are drawn little by little, with more time in each frame. They come into the page after so many
 * milliseconds, then after twice as long, and so on: each time the browser goes through all that is there.
 */
const AT_ONCE = 12_000;
const LONG_SLICE = 25;
const PAUSE = 400;

const touches = (one: Box, other: Box): boolean =>
  one.left <= other.right && one.right >= other.left && one.top <= other.bottom && one.bottom >= other.top;

const isSame = (one: Box, other: Box): boolean =>
  one.left === other.left && one.top === other.top && one.right === other.right && one.bottom === other.bottom;

/** The view and so many screen pixels around it, in workspace units. */
function areaOf(workspace: Blockly.WorkspaceSvg, pixels: number): Box {
  const { left, top, width, height } = workspace.getMetricsManager().getViewMetrics(true);
  const margin = pixels / workspace.scale;
  return { left: left - margin, top: top - margin, right: left + width + margin, bottom: top + height + margin };
}

/** The blocks that must stay in the page, since they are selected or edited, with all that lead to them. */
function blocksInUse(workspace: Blockly.WorkspaceSvg, wanted?: BlockSvg): Set<BlockSvg> {
  const selected = Blockly.common.getSelected();
  const edited = kit.DropDownDiv.getOwnerBlock();
  const found = new Set<BlockSvg>();
  for (const block of [selected, edited, wanted]) {
    if (!(block instanceof Blockly.BlockSvg) || block.workspace !== workspace) continue;
    for (let each: BlockSvg | null = block as BlockSvg; each; each = each.getParent()) found.add(each);
  }
  return found;
}

/** What can be drawn by itself: a short script, or a command of a long one. */
interface Part {
  block: BlockSvg;
  isRow: boolean;
}

interface Piece extends Part {
  /** How far it lies outside the view, in workspace units. */
  distance: number;
}

const isInView = ({ distance }: Piece): boolean => distance === 0;

/** Runs `act` once the next frame is drawn, with the time at which that began. Gives what cancels it. */
function afterFrame(act: (begin: number) => void): () => void {
  const { port1, port2 } = new MessageChannel();
  const frame = requestAnimationFrame((begin) => {
    port1.onmessage = () => {
      // An open one would never be let go.
      port1.close();
      act(begin);
    };
    port2.postMessage(null);
  });
  return () => {
    cancelAnimationFrame(frame);
    port1.close();
  };
}

function distanceBetween(one: Box, other: Box): number {
  const x = Math.max(0, one.left - other.right, other.left - one.right);
  return Math.max(x, one.top - other.bottom, other.top - one.bottom);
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
  /** Where the view was when something was drawn ahead for a moving view, and how far it went in that frame. */
  private lastView: Box | null = null;
  private way: { x: number; y: number } | null = null;
  /** Cancels the next step of drawing ahead. */
  private cancelStep: (() => void) | null = null;
  /** Some scripts around the view come into the page with the next steps. */
  private hasMore = false;
  /** Some scripts around the view are not drawn yet. */
  private isPreparing = false;
  /** Some of them are in view. */
  private isViewMissing = false;
  private lastLook = 0;
  private pause = PAUSE;
  /** The view of which the first scripts were drawn at once. */
  private filled: Box | null = null;
  /** Scripts have come into the page since the last step, so that the browser had much to do in this frame. */
  private hasNew = false;

  constructor(private readonly workspace: CullingWorkspace) {}

  private margin(): number {
    const margin = kit.__pqOffscreenCullingScreenMargin ?? MARGIN;
    return isGliding(this.workspace) ? Math.min(margin, MOVING) : margin;
  }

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
    const missing = this.arrange(wanted);
    this.draw(missing.filter(isInView));
    this.drawMargin(missing, performance.now() + SLICE);
    if (this.hasMore || this.observing.some((script) => script.deferredRenderPending_)) this.drawAhead();
  }

  /** Draws what lies around the view until the time is over; true when all is there. */
  private drawMargin(missing: readonly Piece[], end: number): boolean {
    const margin = missing.filter(({ distance }) => distance > 0).sort((one, other) => one.distance - other.distance);
    const isDone = !this.draw(margin, end).length && !this.hasMore;
    noteMargin(this.workspace, isDone);
    return isDone;
  }

  private boxOf(script: BlockSvg): Box {
    const metrics = this.workspace.getMetricsManager();
    return metrics instanceof MetricsManager ? metrics.boxOf(script) : roughBox(script);
  }

  private forgetBox(script: BlockSvg): void {
    const metrics = this.workspace.getMetricsManager();
    if (metrics instanceof MetricsManager) metrics.forgetBox(script);
  }

  /** Shows what is near the view, hides the rest, and tells what is not drawn yet of the former. */
  private arrange(wanted?: BlockSvg): Piece[] {
    const { workspace } = this;
    const area = areaOf(workspace, this.margin());
    makeBand(workspace, area);
    const isMoving = isScrolling(workspace) || isGliding(workspace);
    const view = areaOf(workspace, 0);
    const close = areaOf(workspace, isMoving ? 0 : CLOSE);
    const inUse = blocksInUse(workspace, wanted);
    const boxOf = (script: BlockSvg) => this.boxOf(script);
    const pieces: Piece[] = [];
    const shortened = new Set<BlockSvg>();
    const leaving: CulledBlock[] = [];
    let hasNew = false;
    // Any change of the page costs about as much, so that a view that rests gets them when all are drawn.
    let room = isMoving ? AT_A_TIME : this.isPreparing ? 0 : AT_REST;
    const isFilled = this.isViewMissing && this.filled && isSame(this.filled, view) && !this.observing[0]?.disposed;
    let atOnce = isFilled ? 0 : AT_ONCE;
    this.filled = view;
    this.hasMore = this.isViewMissing = false;
    this.lastLook = performance.now();
    this.observing = topsOf(workspace);
    for (const script of this.observing as CulledBlock[]) {
      const isKept = script.isDragged_ || inUse.has(script);
      const isNear = isKept || touches(boxOf(script), area);
      if (isNear && !isKept && this.canWait(script)) {
        const { top, bottom } = boxOf(script);
        const isClose = touches(boxOf(script), close);
        if (isClose) atOnce -= bottom - top;
        if (!isClose || atOnce < 0) {
          // It comes into the page when it has been drawn outside.
          script.setIntersects(false);
          script.getSvgRoot().remove();
          this.hasMore = true;
          this.isViewMissing ||= isClose;
          continue;
        }
      }
      if (isNear && !script.intersects_ && !touches(boxOf(script), close)) {
        // Much at a time would be seen as a jerk.
        if (room <= 0) {
          this.hasMore = true;
          continue;
        }
        room -= boxOf(script).bottom - boxOf(script).top;
      }
      if (workspace.offscreenTopBlockCullingEnabled_) {
        if (isNear) {
          hasNew ||= !script.intersects_;
          script.setIntersects(true);
        } else leaving.push(script);
      }
      if (!isNear) {
        if (this.shortened.has(script)) shortened.add(script);
        continue;
      }
      const box = boxOf(script);
      const add = (block: BlockSvg, isRow: boolean, part: Box) => {
        const isKeptHere = inUse.has(block) || script.isDragged_;
        pieces.push({ block, isRow, distance: isKeptHere ? 0 : distanceBetween(view, part) });
      };
      if (isLong(script)) {
        // Its first block may not be drawn for long, yet holds all the others.
        if (!script.getSvgRoot().parentNode) workspace.getCanvas().append(script.getSvgRoot());
        measureScript(script);
        if (isKept || touches(box, view)) readBand(script, view);
        shortened.add(script);
        for (const { block, top } of showRows(script, area, inUse)) {
          add(block, true, { ...box, top, bottom: top + block.height });
        }
      } else {
        if (this.shortened.has(script)) showAllRows(script);
        if (script.deferredRenderPending_) add(script, false, box);
      }
    }
    // The browser goes through the whole drawing for any change, so that what has left a moving view waits for one.
    if (hasNew || !isMoving) for (const script of leaving) script.setIntersects(false);
    this.hasNew ||= hasNew;
    this.shortened = shortened;
    return pieces;
  }

  /** Whether a script that is not drawn yet can be hidden, and drawn where the browser does not see it. */
  private canWait(script: BlockSvg): boolean {
    return this.workspace.offscreenTopBlockCullingEnabled_ && script.deferredRenderPending_ && !isLong(script);
  }

  /** Draws until the time is over and gives what is left; the scroll area follows once, at the end. */
  private draw<P extends Part>(parts: readonly P[], end = Number.POSITIVE_INFINITY): P[] {
    if (!parts.length || performance.now() >= end) return [...parts];
    const { workspace } = this;
    const dragging = workspace.isDragging();
    if (!dragging) workspace.setResizesEnabled(false);
    const left: P[] = [];
    for (const part of parts) {
      const { block, isRow } = part;
      if (performance.now() >= end) left.push(part);
      else if (block.unread_) {
        // The next look finds these commands, and others behind them.
        if (readSome(block, areaOf(workspace, this.margin()))) left.push(part);
      } else {
        if (isRow) drawRow(block);
        else drawNow(block);
        concealAgain(block);
        this.forgetBox(block.getRootBlock());
      }
    }
    if (!dragging) workspace.setResizesEnabled(true);
    return left;
  }

  private readonly goOn = (): void => this.drawAhead();

  /** Draws the rest little by little, so that scrolling there finds it ready. */
  private drawAhead(): void {
    if (this.cancelStep) return;
    const { workspace } = this;
    const step = (begin: number) => {
      this.cancelStep = null;
      if (!workspace.rendered) return;
      if (workspace.currentGesture_ || isGliding(workspace)) {
        const isReady = this.prepare(this.way ? Math.max(begin + SHARE, performance.now() + LEAST) : begin + SHARE);
        // Somebody may hold a block for long. There is nothing more to do until it is let go, or the view moves.
        if (!isReady || isGliding(workspace)) this.drawAhead();
        else document.addEventListener("pointerup", this.goOn, { capture: true, once: true });
      } else if (!this.drawRest()) this.drawAhead();
    };
    // Not by a timer: a page that is busy drawing leaves those waiting for a second.
    this.cancelStep = afterFrame(step);
  }

  /** Draws a part of what is missing while the view rests; true when nothing is left. */
  private drawRest(): boolean {
    const now = performance.now();
    const end = now + (this.isViewMissing ? LONG_SLICE : SLICE);
    if (this.isViewMissing && this.isPreparing && now < this.lastLook + this.pause) {
      this.prepare(end);
      return false;
    }
    this.pause = this.isViewMissing ? 2 * this.pause : PAUSE;
    const missing = this.arrange();
    this.draw(missing.filter(isInView));
    return this.prepare(end) && this.drawMargin(missing, end) && readAhead(this.workspace, end) && this.drawFar(end);
  }

  /** Notes how far the view moves in a frame. */
  private follow(view: Box): void {
    const before = this.lastView ?? view;
    this.lastView = view;
    const [x, y] = [view.left - before.left, view.top - before.top];
    // Between two turns of the wheel there may be frames in which nothing moves.
    if (x || y) this.way = { x, y };
  }

  /** What an area will have passed over after so many frames, if the view goes on like that. */
  private path(area: Box, frames: number): Box {
    const [x, y] = [(this.way?.x ?? 0) * frames, (this.way?.y ?? 0) * frames];
    return {
      left: area.left + Math.min(0, x),
      top: area.top + Math.min(0, y),
      right: area.right + Math.max(0, x),
      bottom: area.bottom + Math.max(0, y),
    };
  }

  /**
   * Draws hidden scripts that may come into view next, outside the page: any change of that costs the browser much.
   * True when none are left.
   */
  private prepare(end: number): boolean {
    const { workspace } = this;
    const view = areaOf(workspace, 0);
    if (isGliding(workspace)) this.follow(view);
    else this.lastView = this.way = null;
    const soon = this.path(view, FRAMES_SOON);
    const around = areaOf(workspace, kit.__pqOffscreenCullingScreenMargin ?? MARGIN);
    const area = this.way ? this.path(view, FRAMES_AHEAD) : around;
    const isFull = this.hasNew && !!this.way;
    this.hasNew = false;
    const waiting = (this.observing as CulledBlock[]).flatMap((script) => {
      if (!script.deferredRenderPending_ || script.disposed || script.getSvgRoot().isConnected) return [];
      const box = this.boxOf(script);
      if (!touches(box, area) || !this.canWait(script)) return [];
      return isFull && !touches(box, soon) ? [] : { script, distance: distanceBetween(view, box) };
    });
    // One at least: those that are not ready when they come into view are drawn there all at once. A full frame has no
    // time for more than that.
    let [drawn, took] = [0, 0];
    for (const { script } of waiting.sort((one, other) => one.distance - other.distance)) {
      const start = performance.now();
      if (drawn && (isFull || start + took > end)) break;
      // One close to the view may have counted as shown. The next look puts it into the page.
      if (script.intersects_) {
        script.setIntersects(false);
        this.hasMore = true;
      }
      drawAside(script);
      this.forgetBox(script);
      took = performance.now() - start;
      drawn++;
    }
    this.isPreparing = drawn < waiting.length;
    return !this.isPreparing;
  }

  /** Draws what is far from the view; true when nothing is left. */
  private drawFar(end: number): boolean {
    for (const script of this.observing) {
      if (!script.deferredRenderPending_) continue;
      const isRow = isLong(script);
      if (isRow) measureScript(script);
      const blocks = isRow ? [...commandsOf(script)].filter(({ initialized }) => !initialized) : [script];
      const parts = blocks.map((block): Part => ({ block, isRow }));
      if (this.draw(parts, end).length) return false;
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
    this.cancelStep?.();
    document.removeEventListener("pointerup", this.goOn, true);
    this.observing = [];
    this.shortened = new Set();
  }
}
