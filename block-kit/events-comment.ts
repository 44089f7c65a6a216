/*
 * Turns changes to a comment, whether it hangs at a block or stands free, into events that can be
 * redone and undone. A constructor takes a snapshot of the live comment, and run() works later
 * from that snapshot and the comment's id alone. Removing, changing and moving look the comment up
 * again and do nothing if it has gone. Places pass through storedPlace both when recorded and when
 * run, so they hold in right-to-left workspaces. The constructors also work without arguments,
 * because KitEvent.fromJson makes an empty event and then assigns its fields.
 */
import type * as Blockly from "blockly/core";
import { mergeTexts } from "#runtime/util/merge-entries.ts";
import type { BlockSvg } from "./blocks/block-svg.ts";
import { drawInPlace } from "./blocks/build.ts";
import { settleComments } from "./comments/block-comment.ts";
import { KitEvent, storedPlace } from "./event-base.ts";
import { kit } from "./kit.ts";

/** What the events need of a comment, whether it hangs at a block or stands free. */
export interface CommentOfKit {
  id: string;
  block_: Blockly.Block | null;
  workspace: Blockly.Workspace;
  getText(): string;
  getSize(): { width: number; height: number };
  getXY(): { x: number; y: number };
  isMinimized(): boolean;
  setText(text: string): void;
  setMinimized(flag: boolean): void;
  setSize(width: number, height: number): void;
  moveTo(x: number, y: number): void;
  dispose(): void;
}

/**
 * One side of a change, holding just the parts concerned. A part missing on the side that run()
 * goes to is left as it is.
 */
export interface Contents {
  text?: string;
  minimized?: boolean;
  width?: number;
  height?: number;
}

abstract class CommentEvent extends KitEvent {
  declare commentId: string;

  /**
   * A free comment gives super() no block, so blockId stays unset and KitEvent sets no workspace
   * id. That is why the id is taken from the comment here.
   */
  constructor(comment?: CommentOfKit) {
    super(comment?.block_ ?? undefined);
    if (!comment) return;
    this.commentId = comment.id;
    this.workspaceId = comment.workspace.id;
  }

  /**
   * Looked up by id at each call, so that the event never holds on to a comment that has been
   * disposed. Callers must expect null.
   */
  protected comment(): CommentOfKit | null {
    return this.getEventWorkspace_().getCommentById(this.commentId) as unknown as CommentOfKit | null;
  }
}

/** Making and removing a comment hold the same record, so that each can undo the other. */
abstract class CommentExistence extends CommentEvent {
  static override readonly fields = ["commentId", "text", "xy", "width", "height", "minimized", "xml"];
  declare text: string;
  declare xy: { x: number; y: number };
  declare width: number;
  declare height: number;
  declare minimized: boolean;
  declare xml: Element;

  constructor(comment?: CommentOfKit) {
    super(comment);
    if (!comment) return;
    this.text = comment.getText();
    this.xy = storedPlace(comment.workspace, comment.getXY());
    Object.assign(this, comment.getSize());
    this.minimized = comment.isMinimized();
    // Rebuilding needs this XML and blockId. The text, place, size and minimized flag recorded
    // above are not read by run().
    this.xml = kit.Xml.commentToDom(comment);
  }

  /**
   * Takes the state to reach, not the direction: undoing a creation and redoing a deletion both
   * pass false.
   */
  protected setExists(exists: boolean): void {
    if (!exists) {
      this.comment()?.dispose();
      return;
    }
    kit.Xml.domToComment(this.xml, this.getEventWorkspace_(), this.blockId);
    // The next step may move the block before anything is drawn.
    const block = this.getEventWorkspace_().getBlockById(this.blockId ?? "");
    if (block) settleComments(block as BlockSvg);
  }
}

export class CommentCreate extends CommentExistence {
  override type = "comment_create";
  override run(forward: boolean): void {
    this.setExists(forward);
  }
}

export class CommentDelete extends CommentExistence {
  override type = "comment_delete";
  override run(forward: boolean): void {
    this.setExists(!forward);
  }
}

export class CommentChange extends CommentEvent {
  static override readonly fields = ["commentId", "oldContents", "newContents"];
  override type = "comment_change";
  declare oldContents: Contents;
  declare newContents: Contents;

  constructor(comment?: CommentOfKit, oldContents: Contents = {}, newContents: Contents = {}) {
    super(comment);
    this.oldContents = oldContents;
    this.newContents = newContents;
  }

  /**
   * A second name for the same object. It is left out of `fields`, so the JSON carries the
   * contents once.
   */
  get oldContents_(): Contents {
    return this.oldContents;
  }

  get newContents_(): Contents {
    return this.newContents;
  }

  /**
   * Undo swaps the two sides, and the text is merged from three versions. After a change from "a"
   * to "ab", undo passes "ab" as base, the present text as ours and "a" as theirs. If the side
   * being left has no text, the target text serves as base.
   */
  override run(forward: boolean): void {
    const comment = this.comment();
    const [from, to] = forward ? [this.oldContents, this.newContents] : [this.newContents, this.oldContents];
    const { text, minimized, width, height } = to;
    if (!comment) return;
    // What others have written in it since stays.
    if (text !== undefined)
      comment.setText(mergeTexts({ base: from.text ?? text, ours: comment.getText(), theirs: text }));
    if (minimized !== undefined) comment.setMinimized(minimized);
    const size = comment.getSize();
    // A lone width or height keeps the other one as it is now: width 200 for a comment of 150 by
    // 80 gives 200 by 80.
    if (width !== undefined || height !== undefined) comment.setSize(width ?? size.width, height ?? size.height);
  }
}

export class CommentMove extends CommentEvent {
  static override readonly fields = ["commentId", "oldCoordinate", "newCoordinate"];
  override type = "comment_move";
  declare oldCoordinate: { x: number; y: number };
  declare newCoordinate: { x: number; y: number };

  /** Made before the comment moves; `recordNew` is called afterwards. */
  constructor(comment?: CommentOfKit) {
    super(comment);
    // Both places start out equal, so the event counts as null until recordNew() finds the comment
    // elsewhere.
    if (comment) this.oldCoordinate = this.newCoordinate = storedPlace(comment.workspace, comment.getXY());
  }

  recordNew(): void {
    const comment = this.comment();
    if (comment) this.newCoordinate = storedPlace(comment.workspace, comment.getXY());
  }

  get newCoordinate_(): { x: number; y: number } {
    return this.newCoordinate;
  }

  /**
   * An event made without a comment has neither place and counts as null too, as undefined equals
   * undefined.
   */
  override isNull(): boolean {
    return this.oldCoordinate?.x === this.newCoordinate?.x && this.oldCoordinate?.y === this.newCoordinate?.y;
  }

  override run(forward: boolean): void {
    // storedPlace is its own inverse: x 40 in a right-to-left workspace is stored as -40 and comes
    // back here as 40.
    const { x, y } = storedPlace(this.getEventWorkspace_(), forward ? this.newCoordinate : this.oldCoordinate);
    const comment = this.comment();
    // The same step may have moved its block, which takes it along once that is drawn.
    if (comment?.block_) drawInPlace();
    comment?.moveTo(x, y);
  }
}

/**
 * events.ts spreads this into the table that it registers and offers on kit.Events, so a new class
 * has to be listed here.
 */
export const commentEvents = { CommentCreate, CommentDelete, CommentChange, CommentMove };
