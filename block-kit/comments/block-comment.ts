import * as Blockly from "blockly/core";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { kit } from "../kit.ts";
import type { Geometry } from "../render/geometry.ts";
import type { WorkspaceComment } from "./comment.ts";

const { Coordinate } = Blockly.utils;

let held = 0;

/** Runs `draw` while comments keep their places, though their blocks find theirs only now. */
export function holdComments(draw: () => void): void {
  held++;
  try {
    draw();
  } finally {
    held--;
  }
}

/** Ties a comment to its block: an icon without size, so that the library moves and deletes it with the block. */
export class BlockComment extends Blockly.icons.Icon {
  comment: WorkspaceComment | null = null;
  private origin: Blockly.utils.Coordinate | null = null;
  /** Where the comment stands from the block, and the place that came of it last. */
  private offset = new Coordinate(0, 0);
  private followed: Blockly.utils.Coordinate | null = null;
  /** False while the block is being made; until then its moves are no moves of the comment. */
  private settled = false;
  /** Listeners have been told of the comment. */
  isKnown = false;
  private moveEvent: { recordNew(): void } | null = null;

  attach(comment: WorkspaceComment): void {
    this.comment = comment;
    // Whoever makes the block also connects it, and it finds its place when that is drawn.
    queueMicrotask(() => Blockly.renderManagement.finishQueuedRenders().then(() => this.settle()));
  }

  /** From now on the comment follows its block. */
  settle(): void {
    this.settled = true;
  }

  override getType(): Blockly.icons.IconType<Blockly.icons.Icon> {
    return Blockly.icons.IconType.COMMENT as never;
  }

  override initView(): void {}

  override getWeight(): number {
    return 10;
  }

  override onLocationChange(origin: Blockly.utils.Coordinate): void {
    super.onLocationChange(origin);
    const { comment, origin: before } = this;
    if (!comment) return;
    const block = this.sourceBlock as BlockSvg;
    const { MIN_BLOCK_Y } = kit.BlockSvg as Geometry;
    const width = block.childlessWidth || block.width;
    const body = block.svgPath_ ? bodyTop(block.svgPath_) : 0;
    comment.iconXY_ = new Coordinate(origin.x + (block.RTL ? -width : width), origin.y + body + MIN_BLOCK_Y / 2);
    this.origin = origin;
    if (comment.needsAutoPositioning_ && block.rendered && !this.settled) {
      // Drawing the block may push it away from others, after listeners have heard where the comment stands.
      if (this.isKnown) this.tellOfMove(comment);
      comment.placeBesideBlock();
    }
    if (before && this.settled && !held && !Coordinate.equals(before, origin)) this.follow(comment, before, origin);
    comment.drawLine();
  }

  /** Undoing the move of the block moves the comment back, so its own move is no step. */
  private follow(comment: WorkspaceComment, from: Blockly.utils.Coordinate, to: Blockly.utils.Coordinate): void {
    // Distances are kept, not added up: a block that comes back brings its comment back exactly.
    if (!Coordinate.equals(this.followed, comment.getXY())) this.offset = Coordinate.difference(comment.getXY(), from);
    this.tellOfMove(comment);
    const place = Coordinate.sum(to, this.offset);
    comment.moveQuietly(place.x, place.y);
    this.followed = comment.getXY();
  }

  /** Called before the comment moves. */
  private tellOfMove(comment: WorkspaceComment): void {
    if (this.moveEvent || !Blockly.Events.isEnabled()) return;
    const event = Object.assign(new kit.Events.CommentMove(comment), { recordUndo: false });
    this.moveEvent = event;
    // A drag moves the block many times; listeners learn of the last place.
    const tell = () => {
      if ((this.sourceBlock as BlockSvg).workspace.isDragging?.()) return requestAnimationFrame(tell);
      this.moveEvent = null;
      event.recordNew();
      if (!comment.isDeadOrDying()) kit.Events.fire(event);
    };
    queueMicrotask(tell);
  }

  override dispose(): void {
    super.dispose();
    const { comment } = this;
    this.comment = null;
    comment?.disposeQuietly();
  }

  // Dragged blocks take their comments along into the layer of drags

  bubbleIsVisible = (): boolean => !!this.comment?.view;
  getBubble = (): WorkspaceComment | null => this.comment;
  async setBubbleVisible(): Promise<void> {}
  override canBeFocused = (): boolean => false;
  // The library's own comment icon has these, and it checks for them
  getText = (): string => this.comment?.getText() ?? "";
  setText(text: string): void {
    this.comment?.setText(text);
  }
  setBubbleSize(): void {}
  getBubbleSize = () => this.comment?.getSize() ?? new Blockly.utils.Size(0, 0);
  setBubbleLocation(): void {}
  getBubbleLocation = () => this.comment?.getXY();
  saveState = (): null => null;
  loadState(): void {}
}

/** The comments of a fresh script follow its moves from now on, without waiting for the next drawing. */
export function settleComments(script: BlockSvg): void {
  for (const block of script.getDescendants(false)) {
    const icon = block.getIcon(Blockly.icons.IconType.COMMENT) as unknown as BlockComment | undefined;
    icon?.settle();
  }
}

/** Height of the hat above a block's body, as the body's path is shifted by it. */
function bodyTop(path: SVGElement): number {
  return Number(/translate\(0,([\d.]+)\)/.exec(path.getAttribute("transform") ?? "")?.[1] ?? 0);
}

type SetCommentText = (text: string | null, id?: string, x?: number, y?: number, minimized?: boolean) => void;

/** Gives the block a comment, changes its text, or with null takes it away. */
export const setCommentText: SetCommentText = function (this: BlockSvg, text, id, x, y, minimized = false) {
  const known = this.comment as WorkspaceComment | null;
  if (text === null) {
    if (!known) return;
    known.finishTyping();
    kit.Events.fire(new kit.Events.CommentDelete(known));
    this.removeIcon(Blockly.icons.IconType.COMMENT);
    return;
  }
  if (known) {
    known.setText(text);
    return;
  }
  const icon = this.addIcon(new BlockComment(this));
  const comment = new kit.WorkspaceComment(this.workspace, text, undefined, undefined, minimized, id, this);
  icon.attach(comment);
  comment.needsAutoPositioning_ = x === undefined || y === undefined;
  if (x !== undefined && y !== undefined) comment.moveQuietly(x, y);
  if (this.rendered) icon.onLocationChange(this.getRelativeToSurfaceXY());
  kit.Events.fire(new kit.Events.CommentCreate(comment));
  icon.isKnown = Blockly.Events.isEnabled();
};

/** The comment of a block, as the member `comment` gives it. */
export function commentOf(block: Blockly.Block): WorkspaceComment | null {
  const icon = block.getIcon(Blockly.icons.IconType.COMMENT) as unknown as BlockComment | undefined;
  return icon?.comment ?? null;
}
