import * as Blockly from "blockly/core";
import { wayToFreePlace } from "../comments/free-place.ts";
import { kit } from "../kit.ts";
import type { PathObject } from "../render/path-object.ts";
import { connectionCheck, isTracked, moveUnsorted } from "../seams.ts";
import type { BlockSvg } from "./block-svg.ts";
import { withNewIds } from "./kept.ts";
import { rowsOf } from "./places.ts";
import { readAll } from "./unread.ts";

let isMovedWhole = false;

/** Two connections that belong together, whatever they take. */
let rejoined: readonly Blockly.Connection[] = [];

/** Runs `move`, which gives a whole script another place. */
export function movingWhole(move: () => void): void {
  const outer = isMovedWhole;
  isMovedWhole = true;
  try {
    move();
  } finally {
    isMovedWhole = outer;
  }
}

/**
 * A connection that keeps the shadow lying under a block as its own XML, id included. The library would make a
 * new one each time, and tell listeners of it.
 */
export class KitConnection extends Blockly.RenderedConnection {
  coveredShadow: Element | null = null;

  /** Names of the accepted kinds; "Boolean" marks a Boolean slot or output. */
  get check_(): string[] | null {
    return connectionCheck(this);
  }

  checkType_(other: Blockly.Connection): boolean {
    return this.getConnectionChecker().doTypeChecks(this, other);
  }

  /** Nothing has to be sorted anew for a connection that stays where it is. */
  override moveTo(x: number, y: number): boolean {
    if (!isTracked(this)) return super.moveTo(x, y);
    if (this.x === x && this.y === y) return false;
    if (!isMovedWhole) return super.moveTo(x, y);
    moveUnsorted(this, x, y);
    return true;
  }

  private takesValue(): boolean {
    return this.type === Blockly.ConnectionType.INPUT_VALUE;
  }

  /** Joins two connections as they are, without events, checks or drawing: for loading. */
  join(child: KitConnection): void {
    this.targetConnection = child;
    child.targetConnection = this;
    child.getSourceBlock().setParent(this.getSourceBlock());
  }

  /** Joins what was joined before: in files, slots also hold values that nobody can put there by hand. */
  rejoin(other: Blockly.Connection): void {
    rejoined = [this, other];
    try {
      this.connect(other);
    } finally {
      rejoined = [];
    }
  }

  /** Undoes `join`, just as quietly. */
  part(): void {
    const other = this.targetConnection as KitConnection | null;
    if (!other) return;
    this.targetConnection = null;
    other.targetConnection = null;
    other.getSourceBlock().setParent(null);
  }

  protected override connect_(childConnection: Blockly.Connection): void {
    const child = childConnection as KitConnection;
    const parentBlock = this.getSourceBlock() as BlockSvg;
    const childBlock = child.getSourceBlock() as BlockSvg;
    for (const block of [parentBlock, childBlock]) readAll(block.workspace, block.getRootBlock());
    if (child.isConnected()) child.disconnectInternal(false);
    let orphan: BlockSvg | null = null;
    const current = this.targetBlock() as BlockSvg | null;
    if (current?.isShadow() && !childBlock.isShadow()) this.coverShadow(current);
    else if (current) {
      const shadow = this.coveredShadow;
      this.coveredShadow = null;
      this.disconnectInternal();
      this.coveredShadow = shadow;
      orphan = current;
    }
    const event = new kit.Events.BlockMove(childBlock);
    this.join(child);
    event.recordNew();
    kit.Events.fire(event);
    parentBlock.updateDisabled();
    drawStackEnds(childBlock);
    childBlock.getSvgRoot().style.display = this.getParentInput()?.isVisible() === false ? "none" : "block";
    if (orphan && !orphan.isShadow()) this.rehome(orphan, childBlock);
    else orphan?.dispose(false);
  }

  /** The block that was pushed out goes to the end of the new one, or stands free beside it. */
  private rehome(orphan: BlockSvg, newcomer: BlockSvg): void {
    const loose = (this.takesValue() ? orphan.outputConnection : orphan.previousConnection) as KitConnection | null;
    if (!loose) return;
    const place = Blockly.Connection.getConnectionForOrphanedConnection(newcomer, loose);
    if (place) loose.connect(place);
    else if (Blockly.Events.getRecordUndo()) standBeside(orphan, this.getSourceBlock() as BlockSvg);
  }

  override disconnectInternal(setParent = true): void {
    readAll(this.getSourceBlock().workspace, this.getSourceBlock().getRootBlock() as BlockSvg);
    const child = (this.isSuperior() ? this.targetBlock() : this.getSourceBlock()) as BlockSvg | null;
    super.disconnectInternal(setParent);
    if (child && setParent && !child.isDeadOrDying()) drawStackEnds(child);
  }

  private coverShadow(shadow: BlockSvg): void {
    this.coveredShadow = kit.Xml.blockToDom(shadow);
    quietly(() => shadow.dispose(false));
  }

  protected override respawnShadow_(): void {
    const xml = this.coveredShadow;
    const parent = this.getSourceBlock() as BlockSvg;
    if (!xml || parent.isDeadOrDying() || this.isConnected()) return;
    this.coveredShadow = null;
    quietly(() => {
      const shadow = kit.Xml.domToBlockHeadless_(xml, parent.workspace) as BlockSvg;
      const own = (this.takesValue() ? shadow.outputConnection : shadow.previousConnection) as KitConnection | null;
      if (!own) return shadow.dispose(false);
      this.join(own);
      for (const block of shadow.getDescendants(false)) block.initSvg();
      shadow.queueRender();
    });
  }

  override setShadowDom(xml: Element | null): void {
    this.coveredShadow = xml;
    if (!this.isConnected()) this.respawnShadow_();
  }

  override getShadowDom(returnCurrent?: boolean): Element | null {
    const target = this.targetBlock();
    return returnCurrent && target?.isShadow() ? kit.Xml.blockToDom(target) : this.coveredShadow;
  }

  override dispose(): void {
    this.coveredShadow = null;
    super.dispose();
  }

  override highlight(): void {
    const path = (this.getSourceBlock() as BlockSvg).pathObject as PathObject;
    if (this.takesValue()) path.updateShapeForInputHighlight(this, true);
  }

  override unhighlight(): void {
    const path = (this.getSourceBlock() as BlockSvg).pathObject as PathObject;
    if (this.takesValue()) path.updateShapeForInputHighlight(this, false);
  }
}

/** Gives new ids to the shadows that lie covered in a block and in all blocks in and below it. */
export function changeObscuredShadowIds(block: Blockly.Block): void {
  const connections = block
    .getDescendants(false)
    .flatMap((each) => each.inputList.flatMap(({ connection }) => connection ?? []));
  for (const connection of connections as KitConnection[]) {
    if (connection.coveredShadow) connection.coveredShadow = withNewIds(connection.coveredShadow);
  }
}

/** The first and the last block of a stack look different when they stand free. */
function drawStackEnds(first: BlockSvg): void {
  first.queueRender();
  const last = first.lastConnectionInStack(false)?.getSourceBlock();
  if (last && last !== first) last.queueRender();
}

/** Puts blocks beside the script that they were pushed out of, which would hide them. */
function standBeside(orphan: BlockSvg, parent: BlockSvg): void {
  const { workspace } = orphan;
  const group = kit.Events.getGroup();
  const { x: left, y: top } = orphan.getRelativeToSurfaceXY();
  const move = () => {
    // Somebody with quick hands may have taken it already, or something else.
    if (orphan.isDisposed() || parent.isDisposed() || orphan.getParent() || orphan.isDragged_) return;
    if (workspace.isDragging()) return void setTimeout(move, Blockly.config.bumpDelay);
    kit.renderNow(workspace);
    const outer = kit.Events.getGroup();
    kit.Events.setGroup(group);
    try {
      // What it is too close to has pushed it away.
      const { x, y } = orphan.getRelativeToSurfaceXY();
      orphan.moveBy(left - x, top - y);
      const rows = rowsOf(parent.getRootBlock());
      const way = wayToFreePlace(orphan.getBoundingRectangle(), rows, [], workspace.RTL ? -1 : 1);
      orphan.moveBy(way.x, way.y);
    } finally {
      kit.Events.setGroup(outer);
    }
    orphan.bringToFront(true);
  };
  // The drop is not over yet.
  setTimeout(move);
}

function quietly(act: () => void): void {
  kit.Events.disable();
  try {
    act();
  } finally {
    kit.Events.enable();
  }
}

/** Boolean slots take Boolean outputs only, whatever else an output says of itself. */
export class ConnectionChecker extends Blockly.ConnectionChecker {
  override doTypeChecks(a: Blockly.Connection, b: Blockly.Connection): boolean {
    if (rejoined.includes(a) && rejoined.includes(b)) return true;
    const [slot, output] = a.isSuperior() ? [a, b] : [b, a];
    const wanted = slot.getCheck();
    return !wanted || wanted.some((name) => output.getCheck()?.includes(name));
  }

  /** What lies in the head of a custom block is a shadow, but no value for another block to take the place of. */
  override doDragChecks(dragged: Blockly.RenderedConnection, place: Blockly.RenderedConnection, distance: number) {
    const isInHead =
      place.type === Blockly.ConnectionType.INPUT_VALUE &&
      /^procedures_(definition|prototype)$/.test(place.getSourceBlock().type);
    return !isInHead && super.doDragChecks(dragged, place, distance);
  }
}
