import type * as Blockly from "blockly/core";
import type { WorkspaceComment } from "../comments/comment.ts";
import { kit } from "../kit.ts";
import { asOneStep } from "../one-step.ts";
import type { AreaWorkspace } from "./areas.ts";

/** Drags a comment by its top bar. Distances are in workspace units. */
export class BubbleDragger {
  readonly startXY_: Blockly.utils.Coordinate;

  constructor(
    readonly draggingBubble_: WorkspaceComment,
    private readonly workspace: Blockly.WorkspaceSvg,
  ) {
    this.startXY_ = draggingBubble_.getXY();
  }

  startBubbleDrag(): void {
    const root = this.draggingBubble_.getSvgRoot();
    root.parentNode?.appendChild(root);
  }

  dragBubble(_event: PointerEvent, delta: Blockly.utils.Coordinate): void {
    this.draggingBubble_.moveQuietly(this.startXY_.x + delta.x, this.startXY_.y + delta.y);
  }

  /** Ends the drag where it began. */
  takeBack(): void {
    this.draggingBubble_.moveQuietly(this.startXY_.x, this.startXY_.y);
    kit.Events.setGroup(false);
  }

  /** Tells the listeners of the way from start to end; a free comment over the palette is deleted. */
  endBubbleDrag(event: PointerEvent, delta: Blockly.utils.Coordinate): void {
    const { draggingBubble_: comment, startXY_: start } = this;
    comment.moveQuietly(start.x, start.y);
    const deleted = !comment.block_ && (this.workspace as AreaWorkspace).isDeleteArea(event) !== null;
    asOneStep(() => {
      if (deleted) comment.dispose();
      else comment.moveTo(start.x + delta.x, start.y + delta.y);
    });
    kit.Events.setGroup(false);
  }
}
