import * as Blockly from "blockly/core";
import { holdComments } from "../comments/block-comment.ts";
import { kit } from "../kit.ts";
import type { Renderer } from "../render/renderer.ts";
import { type Row, UnreadRows } from "../script-text.ts";
import { concealAgain } from "../workspace/rows.ts";
import { buildBlocks, matching, nextOf } from "../xml-read.ts";
import type { BlockSvg } from "./block-svg.ts";
import { blocksIn, building, isBuilding } from "./build.ts";
import type { KitConnection } from "./connection.ts";
import { forgetArrivals, markStale } from "./upkeep.ts";

/**
 * In a large workspace, commands that nobody has looked at yet are still text. A block without a drawing stands in their
 * place and is as high as they will be. Nobody outside ever meets one: whoever asks for blocks has them read first.
 */
const standIns = new WeakMap<Blockly.Workspace, Set<BlockSvg>>();

const standInsOf = (workspace: Blockly.Workspace): ReadonlySet<BlockSvg> | undefined => standIns.get(workspace);

/** How many commands are read at a time, so that the clock can be asked in between. */
const STEP = 12;

/** The top blocks as they are, without having anything read. */
export const topsOf = (workspace: Blockly.Workspace): BlockSvg[] =>
  Blockly.Workspace.prototype.getTopBlocks.call(workspace, false) as BlockSvg[];

function makeStandIn(workspace: Blockly.WorkspaceSvg, unread: UnreadRows): BlockSvg {
  const block = new kit.BlockSvg(workspace, "");
  block.unread_ = unread;
  block.setPreviousStatement(true);
  block.setNextStatement(true);
  let known = standIns.get(workspace);
  if (!known) standIns.set(workspace, (known = new Set()));
  known.add(block);
  return block;
}

export const forgetStandIn = (block: BlockSvg): void => void standIns.get(block.workspace)?.delete(block);

function removeStandIn(block: BlockSvg): void {
  block.workspace.removeTopBlock(block);
  block.disposeInternal();
  block.getSvgRoot().remove();
}

/** Joins commands below one another, beginning at a connection; gives what adds the next one. */
function chainFrom(start: KitConnection): (block: BlockSvg) => void {
  let end = () => start;
  return (block) => {
    const connection = end();
    connection.join(matching(block, connection));
    end = () => nextOf(block);
  };
}

/** Puts a stand-in for commands below a block, or into its mouth. Those with comments, which may be in view, are read. */
export function hangUnread(start: KitConnection, { text, rows }: UnreadRows): void {
  const workspace = start.getSourceBlock().workspace as Blockly.WorkspaceSvg;
  const add = chainFrom(start);
  let waiting: Row[] = [];
  const leave = () => {
    if (waiting.length) add(makeStandIn(workspace, new UnreadRows(text, waiting)));
    waiting = [];
  };
  for (const row of rows) {
    if (!row.hasComment) {
      waiting.push(row);
      continue;
    }
    leave();
    for (const element of text.read([row])) add(buildBlocks(element, workspace));
  }
  leave();
}

function quietly<T>(act: () => T): T {
  const group = kit.Events.getGroup();
  kit.Events.disable();
  // Each block would think of a name for a group of its own.
  if (!group) kit.Events.setGroup("reading");
  try {
    return building(act);
  } finally {
    kit.Events.setGroup(group);
    kit.Events.enable();
  }
}

/** Reads some of the commands for which a block stands. */
function readRows(standIn: BlockSvg, from: number, to: number): void {
  const { text, rows } = standIn.unread_!;
  const { workspace, height: before } = standIn;
  const root = standIn.getRootBlock();
  const start = standIn.previousConnection.targetConnection as KitConnection;
  const holder = start.getSourceBlock() as BlockSvg;
  const fresh: BlockSvg[] = [];
  quietly(() => {
    start.part();
    const join = chainFrom(start);
    const add = (block: BlockSvg) => {
      join(block);
      fresh.push(block);
    };
    if (from > 0) add(makeStandIn(workspace, new UnreadRows(text, rows.slice(0, from))));
    for (const element of text.read(rows.slice(from, to))) add(buildBlocks(element, workspace));
    if (to < rows.length) {
      standIn.unread_ = new UnreadRows(text, rows.slice(to));
      add(standIn);
      return;
    }
    const rest = standIn.nextConnection as KitConnection;
    const below = rest.targetBlock() as BlockSvg | null;
    rest.part();
    if (below) join(below);
    removeStandIn(standIn);
  });
  // Parts that it has just got are hidden with the others.
  concealAgain(holder);
  if (root.isMeasured_) place(root, holder, start, fresh, before);
}

/** Gives commands that have just been read their sizes and places, and those around them theirs. */
function place(root: BlockSvg, holder: BlockSvg, start: KitConnection, fresh: BlockSvg[], before: number): void {
  const renderer = root.workspace.getRenderer() as Renderer;
  for (const row of fresh.toReversed()) for (const block of blocksOfRow(row).reverse()) renderer.measure(block);
  start.tightenEfficiently();
  const notch = kit.BlockSvg.NOTCH_HEIGHT;
  const after = fresh.reduce((sum, { height }) => sum + height - notch, notch);
  const isEnd = !fresh.at(-1)?.getNextBlock();
  if (isEnd || Math.abs(after - before) > 0.1) {
    const isInside = start !== holder.nextConnection;
    for (let around = isInside ? holder : holder.getSurroundParent(); around; around = around.getSurroundParent()) {
      if (around.initialized) {
        around.isChanged_ = true;
        around.renderEfficiently();
      } else renderer.measure(around);
    }
  }
  markStale(holder);
  holdComments(() => root.updateComponentLocations(root.getRelativeToSurfaceXY()));
  forgetArrivals(root);
}

/** A command with all that is inside it, but not what follows. */
function blocksOfRow(row: BlockSvg): BlockSvg[] {
  const next = row.getNextBlock();
  return [row, ...(row.getChildren(false) as BlockSvg[]).flatMap((child) => (child === next ? [] : blocksIn(child)))];
}

/** From top to bottom, in workspace units. */
export interface Band {
  top: number;
  bottom: number;
}

/** Which of the unread commands lie in that band: from the first to the one behind the last. */
function rowsWithin(standIn: BlockSvg, band: Band): [from: number, to: number] | null {
  let { y: top } = standIn.getRelativeToSurfaceXY();
  if (top > band.bottom || top + standIn.height < band.top) return null;
  const { rows } = standIn.unread_!;
  let from = 0;
  for (; from < rows.length && top + rows[from]!.height < band.top; from++) top += rows[from]!.height;
  let to = from;
  for (; to < rows.length && top <= band.bottom; to++) top += rows[to]!.height;
  return to > from ? [from, to] : null;
}

/** Reads a few of the commands in that band, beginning where others have been read; false if there are none. */
export function readSome(standIn: BlockSvg, band: Band): boolean {
  const range = standIn.unread_ && rowsWithin(standIn, band);
  if (!range) return false;
  const [from, to] = range;
  if (from > 0) readRows(standIn, Math.max(from, to - STEP), to);
  else readRows(standIn, 0, Math.min(to, STEP));
  return true;
}

/** Reads all commands of a script that lie in that band. */
export function readBand(script: BlockSvg, band: Band): void {
  const waiting = standInsOf(script.workspace);
  if (!waiting?.size) return;
  // What is read may hold others; a set also visits what is added on the way.
  for (const standIn of waiting) {
    if (standIn.getRootBlock() !== script) continue;
    const range = rowsWithin(standIn, band);
    if (range) readRows(standIn, ...range);
  }
}

/** Reads commands until the time is over; true when none are left. */
export function readAhead(workspace: Blockly.Workspace, end: number): boolean {
  for (const standIn of standInsOf(workspace) ?? []) {
    while (standIn.unread_ && !standIn.disposed) {
      if (performance.now() >= end) return false;
      readRows(standIn, 0, Math.min(STEP, standIn.unread_.rows.length));
    }
  }
  return true;
}

/** Reads the script that holds the block of an id, if nobody has looked at it yet. */
export function readBlock(workspace: Blockly.Workspace, id: string): void {
  for (const standIn of standInsOf(workspace) ?? []) {
    const { text, rows } = standIn.unread_!;
    if (text.holds(rows, id)) readAll(workspace, standIn.getRootBlock());
  }
}

/** Reads what is left of a script, or of all. */
export function readAll(workspace: Blockly.Workspace, script?: BlockSvg): void {
  if (!script && !isBuilding()) lateBlocks.get(workspace)?.makeAll();
  const waiting = standInsOf(workspace);
  if (!waiting?.size || isBuilding()) return;
  for (const standIn of waiting) {
    if (!script || standIn.getRootBlock() === script) readRows(standIn, 0, standIn.unread_!.rows.length);
  }
}

/** Blocks that a palette has left for later. */
interface LateBlocks {
  makeAll(): void;
  makeOne(id: string): void;
  makeIn(band: Band): void;
}

const lateBlocks = new WeakMap<Blockly.Workspace, LateBlocks>();

export const makeWhenAsked = (workspace: Blockly.Workspace, late: LateBlocks): void =>
  void lateBlocks.set(workspace, late);

/** Makes what a palette has left for later and is near the view now. */
export const makeBand = (workspace: Blockly.Workspace, band: Band): void => lateBlocks.get(workspace)?.makeIn(band);

/** Whoever asks a workspace for its blocks gets all of them. */
export function installReading(): void {
  const { prototype } = Blockly.WorkspaceSvg;
  const { getTopBlocks, getAllBlocks, getBlocksByType, getBlockById } = prototype;
  prototype.getTopBlocks = function (ordered) {
    readAll(this);
    return getTopBlocks.call(this, ordered);
  };
  prototype.getAllBlocks = function (ordered) {
    readAll(this);
    return getAllBlocks.call(this, ordered);
  };
  prototype.getBlocksByType = function (type, ordered) {
    // The heads of definitions are always there, and the palette asks for them after each load.
    if (type !== "procedures_prototype") readAll(this);
    return getBlocksByType.call(this, type, ordered);
  };
  prototype.getBlockById = function (id) {
    const known = getBlockById.call(this, id) as BlockSvg | null;
    if (isBuilding() || !(standInsOf(this)?.size || lateBlocks.has(this))) return known;
    if (known) readAll(this, known.getRootBlock());
    else {
      readBlock(this, id);
      lateBlocks.get(this)?.makeOne(id);
    }
    return getBlockById.call(this, id);
  };
}
