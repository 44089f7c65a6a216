import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { readAll } from "../blocks/unread.ts";
import type { WorkspaceComment } from "../comments/comment.ts";
import { kit } from "../kit.ts";
import type { WheelWorkspace } from "../workspace/wheel.ts";
import { BlockDragger } from "./block-dragger.ts";
import type { BubbleDragger } from "./bubble-dragger.ts";
import { copyTo } from "./copy.ts";
import { OpenGesture } from "./seams.ts";
import type { WorkspaceDragger } from "./workspace-dragger.ts";

declare module "../kit.ts" {
  interface Kit {
    Gesture: typeof Gesture;
    WorkspaceDragger: typeof WorkspaceDragger;
    BubbleDragger: typeof BubbleDragger;
  }
}

/** An argument in the head of a definition: it stays there, and a drag takes a copy. */
const isTemplate = (block: BlockSvg): boolean =>
  block.type.startsWith("argument_reporter_") && block.getParent()?.type === "procedures_prototype";

/** From a press to its release: a click, a menu, or a drag of a block, a comment or the background. */
export class Gesture extends OpenGesture {
  shouldDuplicateOnDrag_ = false;
  /** This drag carries the fresh copy that the menu's Duplicate has made. */
  isDuplicateDrag_ = false;
  /** Only the block itself is taken, or copied, and the blocks below it close up. Whoever wants that says so beforehand. */
  takesOneBlock_ = false;
  /** The block hangs at the pointer without a button held: the next press drops it. */
  private carries = false;
  private madeUp = false;
  /** Pointers that have pressed since it began. */
  private readonly pointers = new Set<number>();
  private freshBlock = false;
  private bubbleDragger: BubbleDragger | null = null;

  get targetBlock_(): BlockSvg | null {
    return this.targetBlock;
  }
  set targetBlock_(block: BlockSvg | null) {
    this.targetBlock = block;
  }
  get startBlock_(): BlockSvg | null {
    return this.startBlock;
  }
  get flyout_(): Blockly.IFlyout | null {
    return this.flyout;
  }
  get startBubble_(): unknown {
    return this.startBubble;
  }
  get mostRecentEvent_(): PointerEvent {
    return this.mostRecentEvent;
  }

  override setTargetBlock(block: BlockSvg): void {
    super.setTargetBlock(block);
    if (!isTemplate(block)) return;
    this.targetBlock = block;
    this.shouldDuplicateOnDrag_ = true;
  }

  // Drags

  override updateIsDragging(event: PointerEvent): void {
    if (this.calledUpdateIsDragging) return;
    this.calledUpdateIsDragging = true;
    this.mostRecentEvent = event;
    if (this.startBubble) {
      this.startDraggingBubble(event);
      return;
    }
    if (this.flyout && this.targetBlock) {
      // A finger that moves along the palette scrolls it.
      const scrolls = event.pointerType === "touch" && !this.flyout.isDragTowardWorkspace(this.currentDragDeltaXY);
      if (scrolls) this.targetBlock = null;
      else {
        // The new block lies over the palette at first; the scroll area must not follow it there.
        this.creatorWorkspace.setResizesEnabled(false);
        this.freshBlock = this.updateIsDraggingFromFlyout();
        if (!this.freshBlock) this.creatorWorkspace.setResizesEnabled(true);
      }
    }
    const { targetBlock: block } = this;
    if (block && (this.shouldDuplicateOnDrag_ || block.isMovable())) this.startDraggingBlock_();
    else this.startDraggingWorkspace();
  }

  override doStart(event: PointerEvent): void {
    // A menu that fades away is closed: the library would take it for open, and its field would not open it again.
    if (kit.DropDownDiv.DIV_?.style.opacity === "0") kit.DropDownDiv.hideWithoutAnimation();
    super.doStart(event);
  }

  /** Every drag of a block begins here and takes `targetBlock_`. */
  startDraggingBlock_(): void {
    const workspace = this.startWorkspace_ as Blockly.WorkspaceSvg;
    if (this.shouldDuplicateOnDrag_) {
      if (!kit.Events.getGroup()) kit.Events.setGroup(true);
      const original = this.targetBlock as BlockSvg;
      this.targetBlock = copyTo(workspace, original, original.getRelativeToSurfaceXY(), !this.takesOneBlock_);
      this.freshBlock = true;
    }
    const block = this.targetBlock as BlockSvg;
    readAll(workspace, block.getRootBlock());
    Blockly.getFocusManager().focusNode(block);
    this.dragging = true;
    this.dragger = new BlockDragger(block, workspace as never, this.freshBlock, this.takesOneBlock_);
    this.dragger.onDragStart(this.mostRecentEvent);
    this.dragger.onDrag(this.mostRecentEvent, this.currentDragDeltaXY);
  }

  private startDraggingWorkspace(): void {
    const workspace = this.startWorkspace_;
    const movable = this.flyout ? this.flyout.isScrollable() : workspace?.isDraggable();
    if (!workspace || !movable) return;
    this.dragging = true;
    const dragger = new kit.WorkspaceDragger(workspace);
    this.workspaceDragger = dragger;
    dragger.startDrag();
  }

  private startDraggingBubble(event: PointerEvent): void {
    const comment = this.startBubble as WorkspaceComment;
    if (!comment.isMovable()) return;
    const workspace = comment.workspace;
    const units = ({ x, y }: Blockly.utils.Coordinate) =>
      new Blockly.utils.Coordinate(x / workspace.scale, y / workspace.scale);
    const dragger = new kit.BubbleDragger(comment, workspace);
    this.bubbleDragger = dragger;
    this.dragging = true;
    dragger.startBubbleDrag();
    dragger.dragBubble(event, units(this.currentDragDeltaXY));
    this.dragger = {
      onDragStart() {},
      onDrag: (move, delta) => dragger.dragBubble(move, units(delta)),
      onDragEnd: (up) => dragger.endBubbleDrag(up, units(this.currentDragDeltaXY)),
    };
  }

  /** Ends the press. What is dragged goes back to where it was. */
  takeBack(): void {
    if (this.isEnding_) return;
    this.isEnding_ = true;
    Blockly.Touch.longStop();
    const { dragger, workspaceDragger, bubbleDragger } = this;
    if (bubbleDragger) bubbleDragger.takeBack();
    else if (workspaceDragger) (workspaceDragger as WorkspaceDragger).endDrag(new Blockly.utils.Coordinate(0, 0));
    else if (dragger instanceof BlockDragger) dragger.takeBack(this.mostRecentEvent);
    this.dispose();
  }

  /** Somebody takes a block away that the user may just be holding. */
  letGoOf(block: BlockSvg): void {
    const { dragger, startBlock, targetBlock } = this;
    const isHeld =
      dragger instanceof BlockDragger ? dragger.holds(block) : startBlock === block || targetBlock === block;
    if (isHeld) this.takeBack();
  }

  getCurrentDragger(): unknown {
    return this.bubbleDragger ?? this.workspaceDragger ?? this.dragger;
  }

  /** The block hangs at the pointer until the next release. The event may be made up. */
  startDragWithFakeEvent(event: PointerEvent, block: BlockSvg): void {
    this.madeUp = true;
    this.startWorkspace_ = block.workspace;
    this.startBlock = block;
    this.targetBlock = block;
    this.mostRecentEvent = event;
    this.doStart(event);
    this.hasExceededDragRadius = true;
    this.calledUpdateIsDragging = true;
    this.startDraggingBlock_();
  }

  /** The same for a block that was just made. If no held button carries it, the next click drops it. */
  carry(event: PointerEvent, block: BlockSvg, isHeld = false): void {
    this.carries = !isHeld;
    this.freshBlock = true;
    this.startDragWithFakeEvent(event, block);
    if (isHeld) return;
    const drop = (press: PointerEvent) => {
      if (this.isEnding_ || this.creatorWorkspace.currentGesture_ !== (this as unknown)) return;
      this.carries = false;
      // The press belongs to this drag: the library would begin another one with it.
      press.preventDefault();
      press.stopPropagation();
    };
    document.addEventListener("pointerdown", drop, { capture: true, once: true });
  }

  override handleTouchStart(event: PointerEvent): void {
    this.pointers.add(event.pointerId);
    super.handleTouchStart(event);
  }

  override handleMove(event: PointerEvent): void {
    // A finger that pressed before has something else in hand, such as a window.
    if (event.pointerType === "touch" && !this.madeUp && !this.pointers.has(event.pointerId)) return;
    super.handleMove(event);
  }

  override handleUp(event: PointerEvent): void {
    if (this.carries) return;
    if (this.madeUp) {
      // The library knows the pointer by its press, which it has not seen.
      Blockly.Touch.clearTouchIdentifier();
      Blockly.Touch.checkTouchIdentifier(new PointerEvent("pointerdown", { pointerId: event.pointerId }));
    }
    // The system has taken the finger away. Where it was is no place that the user chose.
    const isTaken = event.type === "pointercancel" && Blockly.Touch.shouldHandleEvent(event);
    if (isTaken && !(this.isMultiTouch() && !this.isDragging())) this.takeBack();
    else super.handleUp(event);
  }

  /** What lies between two fingers stays between them. */
  override handlePinch(event: PointerEvent): void {
    event.preventDefault();
    const workspace = this.startWorkspace_ as WheelWorkspace | null;
    const [one, other] = this.cachedPoints.values();
    const before = this.previousScale || 1;
    this.previousScale = Blockly.utils.Coordinate.distance(one, other) / this.startDistance;
    const steps = Math.log(this.previousScale / before) / Math.log(workspace?.options.zoomOptions.scaleSpeed ?? 1);
    if (!workspace || workspace.isFlyout || !Number.isFinite(steps)) return;
    const { left, top } = workspace.getInjectionDiv().getBoundingClientRect();
    const middle = Blockly.utils.Coordinate.sum(one, other).scale(0.5);
    workspace.scheduleWheelZoom_(middle.x - scrollX - left, middle.y - scrollY - top, steps);
  }

  // Clicks

  override doBlockClick(): void {
    this.doBlockClick_();
  }

  override doWorkspaceClick(event: PointerEvent): void {
    this.doWorkspaceClick_(event);
  }

  /** A press on a block that became no drag runs its script, or stops it. */
  doBlockClick_(): void {
    const block = this.startBlock;
    if (block) kit.Events.fire(new kit.Events.Ui(block.getRootBlock(), "stackClick"));
    kit.Events.setGroup(false);
  }

  doWorkspaceClick_(_event: PointerEvent): void {
    const { id } = this.startWorkspace_ ?? this.creatorWorkspace;
    kit.Events.fire(new kit.Events.Click(null, id, "workspace" as never));
  }

  /** Opens the menu of what was pressed; while it opens, this gesture is the workspace's current one. */
  handleRightClick(event: PointerEvent): void {
    const { startBubble, targetBlock, startWorkspace_: workspace, flyout } = this;
    workspace?.hideChaff(!!flyout);
    if (startBubble) (startBubble as WorkspaceComment).showContextMenu(event);
    else if (targetBlock) targetBlock.showContextMenu(event);
    else if (!flyout) workspace?.showContextMenu(event);
    event.preventDefault();
    event.stopPropagation();
    this.dispose();
  }
}
