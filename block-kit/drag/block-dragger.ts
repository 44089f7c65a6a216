import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { makeRoomForComments } from "../comments/room.ts";
import { storedPlace } from "../event-base.ts";
import { VarCreate } from "../events-variable.ts";
import { kit } from "../kit.ts";
import { callsToDeleteWith, deleteCalls } from "../procedures/delete.ts";
import type { Toolbox } from "../toolbox/toolbox.ts";
import type { CullingWorkspace } from "../workspace/culling.ts";
import type { AreaWorkspace } from "./areas.ts";
import type { BlockDragSurface } from "./drag-surface.ts";
import { OpenBlockDrag } from "./seams.ts";

type Workspace = AreaWorkspace & CullingWorkspace & { getBlockDragSurface(): BlockDragSurface };

/** So far a script moves before its rows are looked at: less than what is shown outside the view. */
const REACH = 400;

/** A drag takes the block with everything below it, or `alone`, whatever keys are held. */
class BlockDrag extends OpenBlockDrag {
  constructor(
    private readonly dragged: BlockSvg,
    private readonly alone: boolean,
  ) {
    super(dragged);
  }

  /** The library would tell where the block began as it stood on the surface, not as it is stored. */
  override fireMoveEvent(): void {
    const start = this.startLoc;
    this.startLoc = start && storedPlace(this.dragged.workspace, start);
    super.fireMoveEvent();
    this.startLoc = start;
  }

  /** What lies in a reporter goes with it, so only stacks close up. */
  override shouldHealStack(): boolean {
    return this.alone && !this.dragged.outputConnection;
  }

  /** Somebody else may have deleted what the block came from. It then stands alone where it stood. */
  override revertDrag(): void {
    if (this.startParentConn?.getSourceBlock().isDeadOrDying()) this.startParentConn = null;
    if (this.startChildConn?.getSourceBlock().isDeadOrDying()) this.startChildConn = null;
    super.revertDrag();
  }

  /** Somebody else has put the block there meanwhile. */
  goBackTo(place: Blockly.utils.Coordinate): void {
    this.startLoc = storedPlace(this.dragged.workspace, place);
    this.startParentConn = null;
    this.startChildConn = null;
  }

  /** Over another place nothing lights up, and letting go connects nothing. */
  forgetConnection(): void {
    this.connectionPreviewer?.hidePreview();
    this.connectionCandidate = null;
  }
}

/** Takes a whole group of events back out of the undo history: the user ended where he began. */
function forgetStep(workspace: Blockly.WorkspaceSvg, group: string): void {
  kit.Events.flush();
  const history = workspace.getUndoStack();
  const step = history.filter((event) => event.group === group);
  history.splice(0, history.length, ...history.filter((event) => event.group !== group));
  // A copy from elsewhere may have brought variables.
  const recorded = Blockly.Events.getRecordUndo();
  Blockly.Events.setRecordUndo(false);
  for (const event of step) if (event instanceof VarCreate) event.run(false);
  Blockly.Events.setRecordUndo(recorded);
}

/**
 * Drags a block over the code area and out of it. A drop on the palette deletes, a drop elsewhere tells the
 * listeners and puts the block back.
 */
export class BlockDragger implements Blockly.IDragger {
  private readonly start: Blockly.utils.Coordinate;
  private readonly strategy: BlockDrag;
  private outside = false;
  private isOver = false;
  /** How far down the blocks had come when their rows were last looked at, in pixels. */
  private lookedAt = 0;
  private group = "";

  constructor(
    readonly block: BlockSvg,
    private readonly workspace: Workspace,
    /** The block was made by this drag: it vanishes where others would go back. */
    private readonly fresh: boolean,
    /** The blocks below stay where they are. */
    alone = false,
  ) {
    this.start = block.getRelativeToSurfaceXY();
    this.strategy = new BlockDrag(block, alone);
    block.setDragStrategy(this.strategy);
  }

  holds(block: BlockSvg): boolean {
    return !this.isOver && block === this.block;
  }

  /** Where the block goes when the drag is taken back, as it is stored. */
  goBackTo(place: Blockly.utils.Coordinate): void {
    this.strategy.goBackTo(place);
  }

  /** Shows no landing place until the pointer moves on. */
  forgetConnection(): void {
    this.strategy.forgetConnection();
  }

  onDragStart(event: PointerEvent): void {
    const { block, workspace } = this;
    if (!kit.Events.getGroup()) kit.Events.setGroup(true);
    this.group = kit.Events.getGroup();
    workspace.recordCachedAreas();
    // The surface may move within the page, which must be done before the block is on it.
    workspace.getBlockDragSurface().setBlocksAndShow(block.getSvgRoot());
    block.startDrag(event);
  }

  onDrag(event: PointerEvent, delta: Blockly.utils.Coordinate): void {
    const { block, workspace, start } = this;
    const { scale } = workspace;
    const place = start.clone();
    place.translate(delta.x / scale, delta.y / scale);
    block.drag(place, event);
    workspace.getBlockDragSurface().shift(delta.x, delta.y);
    if (Math.abs(delta.y - this.lookedAt) > REACH) {
      // Rows of a long script come into view.
      this.lookedAt = delta.y;
      workspace.queueIntersectionCheck();
    }

    const deleting = this.wouldDelete(event);
    const outside = !deleting && !workspace.isInsideBlocksArea(event);
    if (deleting || outside) this.strategy.forgetConnection();
    this.showDeleting(deleting);
    if (outside !== this.outside) {
      this.outside = outside;
      kit.Events.fire(new kit.Events.DragOutside(block, outside));
    }
  }

  onDragEnd(event: PointerEvent, delta?: Blockly.utils.Coordinate): void {
    if (delta) this.onDrag(event, delta);
    const deleting = this.wouldDelete(event);
    const calls = deleting ? callsToDeleteWith(this.block, false) : null;
    // The user has thought better of it.
    if (deleting && !calls) this.takeBack(event);
    else this.finish(event, this.outside, calls);
  }

  /** Ends the drag where it began. */
  takeBack(event: PointerEvent): void {
    this.strategy.forgetConnection();
    if (this.outside) kit.Events.fire(new kit.Events.DragOutside(this.block, false));
    this.outside = false;
    this.finish(event, true);
  }

  /** The block stays, goes `back`, or is deleted together with the calls that need it. */
  private finish(event: PointerEvent, back: boolean, calls: BlockSvg[] | null = null): void {
    const { block, workspace, fresh } = this;
    const deleted = calls !== null;
    this.isOver = true;
    this.showDeleting(false);
    workspace.getBlockDragSurface().endShift();
    block.settleDrag();
    kit.Events.fire(new kit.Events.DragEnd(block, this.outside));
    if (back && !fresh) block.revertDrag();
    block.endDrag(event);
    workspace.getBlockDragSurface().clearAndHide();
    // Who takes a block of the palette still finds it there.
    if (fresh && this.outside) kit.Events.flush();

    if (deleted || (back && fresh)) block.dispose(false, deleted);
    else if (fresh) makeRoomForComments(block);
    deleteCalls(calls ?? []);
    if (back || (deleted && fresh)) forgetStep(workspace, this.group);
    kit.Events.setGroup(false);
    workspace.setResizesEnabled(true);
  }

  private wouldDelete(event: PointerEvent): boolean {
    return this.block.isDeletable() && this.workspace.isDeleteArea(event) !== null;
  }

  private showDeleting(deleting: boolean): void {
    const toolbox = this.workspace.getToolbox() as Toolbox | null;
    toolbox?.HtmlDiv.classList.toggle("blocklyToolboxDelete", deleting);
  }
}
