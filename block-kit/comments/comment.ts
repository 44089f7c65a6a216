import * as Blockly from "blockly/core";
import { mergeTexts } from "#runtime/util/merge-entries.ts";
import type { BlockSvg } from "../blocks/block-svg.ts";
import { rowsOf } from "../blocks/places.ts";
import type { Contents } from "../events-comment.ts";
import { kit } from "../kit.ts";
import { closeMenuOf, showMenuOf, withDynamicItems } from "../menus/context-menu.ts";
import { asOneStep } from "../one-step.ts";
import { showBox } from "../workspace/show-box.ts";
import { CommentView, TOP_BAR_HEIGHT } from "./comment-view.ts";
import { DISTANCE, wayToFreePlace } from "./free-place.ts";

declare module "../kit.ts" {
  interface Kit {
    WorkspaceComment: typeof WorkspaceComment;
  }
}

const { Coordinate, Rect, Size } = Blockly.utils;

const HEIGHT = 200;
const WIDTH = 200;
/** Rest after which typed text is told to the listeners, in milliseconds. */
const TYPING_REST = 1000;

const round = (value: number): number => Math.round(value * 1000) / 1000;

/** All comments of a workspace by id, those of blocks included. */
const comments = new WeakMap<Blockly.Workspace, Map<string, WorkspaceComment>>();

export function commentsOf(workspace: Blockly.Workspace): Map<string, WorkspaceComment> {
  let found = comments.get(workspace);
  if (!found) comments.set(workspace, (found = new Map()));
  return found;
}

/** Comments whose typed text the listeners do not know yet. */
const typing = new Set<WorkspaceComment>();

export function finishTyping(): void {
  for (const comment of typing) comment.finishTyping();
}

/** A note in the code area, free or at a block. Places are surface coordinates of its upper corner. */
export class WorkspaceComment {
  readonly id: string;
  /** A comment that was given no place stands beside its block. */
  needsAutoPositioning_ = false;
  /** Where the line to the block ends. */
  iconXY_: Blockly.utils.Coordinate | null = null;
  readonly view: CommentView | null;
  private text: string;
  private width: number;
  private height: number;
  private xy = new Coordinate(0, 0);
  private timer: ReturnType<typeof setTimeout> | undefined;
  private disposed = false;
  /** False until it has been given a place or found one. */
  private placed = false;
  private sizeBefore: { width: number; height: number } | null = null;
  /** Of the step for undo to which belongs what is typed: that which has made the comment. */
  private group = "";
  /** The step of what has been typed since the last rest, though a save or others' edits have it told in pieces. */
  private step = "";
  /** Letters are being put together, as in Chinese, which would end if the text changed. */
  private isComposing = false;
  /** The text as others have made it meanwhile, and what the user had typed by then. */
  private missed: { base: string; theirs: string } | null = null;

  constructor(
    readonly workspace: Blockly.WorkspaceSvg,
    text = "",
    height = HEIGHT,
    width = WIDTH,
    private minimized = false,
    id?: string,
    readonly block_: BlockSvg | null = null,
  ) {
    const taken = id && commentsOf(workspace).has(id);
    this.id = id && !taken ? id : Blockly.utils.idGenerator.genUid();
    this.text = text;
    this.width = width || WIDTH;
    this.height = height || HEIGHT;
    commentsOf(workspace).set(this.id, this);
    this.view = workspace.rendered ? this.makeView() : null;
    if (block_) workspace.addTopBoundedElement?.(this as never);
    else workspace.addTopComment(this as never);
    this.layOut();
    if (!block_) kit.Events.fire(new kit.Events.CommentCreate(this));
  }

  /** The drawing of this comment. Whoever puts more into comments wraps it. */
  makeView(): CommentView {
    const view = new CommentView(this.workspace, {
      toggle: () => this.setMinimized(!this.minimized),
      remove: () => this.remove(),
      press: (event) => this.workspace.getGesture(event)?.handleBubbleStart(event, this as never),
      resize: (width, height, finished) => this.resizeByHand(width, height, finished),
    });
    view.showText(this.text);
    view.textarea.addEventListener("input", () => {
      typing.add(this);
      this.step ||= this.group || Blockly.utils.idGenerator.genUid();
      clearTimeout(this.timer);
      this.timer = setTimeout(() => this.rest(), TYPING_REST);
    });
    view.textarea.addEventListener("keydown", (event) => this.handleKey(event));
    view.textarea.addEventListener("compositionstart", () => {
      this.isComposing = true;
    });
    view.textarea.addEventListener("compositionend", () => {
      this.isComposing = false;
      this.catchUp();
    });
    view.textarea.addEventListener("focus", () => {
      this.group = kit.Events.getGroup();
    });
    view.textarea.addEventListener("blur", () => {
      this.rest();
      this.group = "";
    });
    return view;
  }

  /** Escape leaves the text. Ctrl+Z takes back what was typed, and then the new comment itself. */
  private handleKey(event: KeyboardEvent): void {
    if (event.isComposing || this.isComposing || event.altKey || this.workspace.isDragging()) return;
    const { textarea } = this.view!;
    if (event.key === "Escape") {
      textarea.blur();
      event.stopPropagation();
    }
    // By its place: other scripts have other letters there.
    const isUndo = event.keyCode === 90 && (event.ctrlKey || event.metaKey) && !event.shiftKey;
    if (!isUndo || !this.group) return;
    let hasChanged = false;
    const note = () => {
      hasChanged = true;
    };
    textarea.addEventListener("input", note, { once: true });
    // By then the browser has taken back what it can.
    setTimeout(() => {
      textarea.removeEventListener("input", note);
      if (hasChanged || this.disposed) return;
      kit.Events.flush();
      if (this.workspace.getUndoStack().at(-1)?.group !== this.group) return;
      textarea.blur();
      this.workspace.undo(false);
    });
  }

  /** Adds a comment where the menu was opened and starts its text. */
  static addAt(workspace: Blockly.WorkspaceSvg, { clientX, clientY }: MouseEvent): WorkspaceComment {
    const point = Blockly.utils.svgMath.screenToWsCoordinates(workspace, new Coordinate(clientX, clientY));
    return asOneStep(() => {
      const comment = new kit.WorkspaceComment(workspace, "");
      comment.moveTo(point.x, point.y);
      comment.edit();
      return comment;
    });
  }

  /** The comment itself where it hangs at a block, by which scripts tell both kinds apart. */
  get comment(): WorkspaceComment | undefined {
    return this.block_ ? this : undefined;
  }

  getText(): string {
    return this.text;
  }

  setText(text: string): void {
    if (this.view && this.view.textarea.value !== text) this.view.showText(text);
    if (text === this.text) return;
    const before = this.text;
    this.text = text;
    this.layOut();
    kit.Events.fire(new kit.Events.CommentChange(this, { text: before }, { text }));
  }

  /** Somebody else has changed it. The text has in it what the user is typing. */
  takeFromOthers({ text, minimized, width, height }: Contents): void {
    if (text !== undefined && this.view && (typing.has(this) || this.isComposing)) {
      this.missed = { base: this.view.textarea.value, theirs: text };
      this.catchUp();
    } else if (text !== undefined) this.setText(text);
    if (minimized !== undefined && !typing.has(this)) this.setMinimized(minimized);
    this.setSize(width ?? this.width, height ?? this.height);
  }

  /** Puts what others have written beside what the user is typing, which is still a step of its own. */
  private catchUp(): void {
    const { missed, view } = this;
    if (!missed || !view || this.isComposing) return;
    this.missed = null;
    this.text = mergeTexts({ ...missed, ours: this.text });
    view.showText(mergeTexts({ ...missed, ours: view.textarea.value }));
  }

  private rest(): void {
    this.finishTyping();
    this.step = "";
  }

  /** Tells the listeners what has been typed. */
  finishTyping(): void {
    clearTimeout(this.timer);
    this.catchUp();
    // The browser tells lines apart in its own way, so a text that was only looked at is not taken from there.
    const hasTyped = typing.delete(this);
    if (!hasTyped || this.disposed || !this.view) return;
    const outer = kit.Events.getGroup();
    kit.Events.setGroup(outer || this.step);
    this.setText(this.view.textarea.value);
    kit.Events.setGroup(outer);
  }

  /** Opens the comment, puts the cursor into its text and brings it into view. */
  edit(): void {
    this.setMinimized(false);
    showBox(this.workspace, this.getBoundingRectangle());
    this.view?.textarea.focus({ preventScroll: true });
  }

  isMinimized(): boolean {
    return this.minimized;
  }

  setMinimized(minimized: boolean): void {
    if (minimized === this.minimized) return;
    this.finishTyping();
    this.minimized = minimized;
    this.layOut();
    kit.Events.fire(new kit.Events.CommentChange(this, { minimized: !minimized }, { minimized }));
  }

  getSize(): Blockly.utils.Size {
    return new Size(this.width, this.height);
  }

  setSize(width: number, height: number): void {
    const before = { width: this.width, height: this.height };
    if (before.width === width && before.height === height) return;
    Object.assign(this, { width, height });
    this.layOut();
    kit.Events.fire(new kit.Events.CommentChange(this, before, { width, height }));
  }

  /** Follows the pointer without events; the release tells the change from the size at the start. */
  private resizeByHand(width: number, height: number, finished: boolean): void {
    this.sizeBefore ??= { width: this.width, height: this.height };
    const size = { width: Math.round(width), height: Math.round(height) };
    Object.assign(this, size);
    this.layOut();
    if (!finished) return;
    Object.assign(this, this.sizeBefore);
    this.sizeBefore = null;
    this.setSize(size.width, size.height);
  }

  getXY(): Blockly.utils.Coordinate {
    return this.xy.clone();
  }

  getRelativeToSurfaceXY(): Blockly.utils.Coordinate {
    return this.getXY();
  }

  moveTo(x: number, y: number): void {
    if (this.xy.x === x && this.xy.y === y) return;
    const event = new kit.Events.CommentMove(this);
    this.moveQuietly(x, y);
    event.recordNew();
    kit.Events.fire(event);
  }

  moveBy(dx: number, dy: number): void {
    this.moveTo(this.xy.x + dx, this.xy.y + dy);
  }

  /** Moves only the drawing and the place, for whoever tells the listeners later. */
  moveQuietly(x: number, y: number): void {
    // Following a block there and back must end at the very same place.
    this.xy = new Coordinate(round(x), round(y));
    this.placed = true;
    this.view?.moveTo(this.xy.x, this.xy.y);
    this.drawLine();
    this.workspace.resizeContents?.();
  }

  /** Stands beside the script, its bar at the height of the anchor, and covers neither code nor `others`. */
  placeBesideBlock(others: Iterable<WorkspaceComment> = commentsOf(this.workspace).values()): void {
    const { iconXY_: anchor, block_: block, workspace } = this;
    if (!anchor || !block) return;
    const side = workspace.RTL ? -1 : 1;
    this.moveQuietly(anchor.x + side * DISTANCE, anchor.y - TOP_BAR_HEIGHT / 2);
    const placed = [...others].filter((comment) => comment !== this && comment.placed);
    const taken = placed.map((comment) => comment.getBoundingRectangle());
    const way = wayToFreePlace(this.getBoundingRectangle(), rowsOf(block.getRootBlock()), taken, side);
    if (way.x || way.y) this.moveQuietly(this.xy.x + way.x, this.xy.y + way.y);
  }

  /** The same for a comment that stands somewhere already. */
  returnToBlock(others: Iterable<WorkspaceComment>): void {
    const event = new kit.Events.CommentMove(this);
    this.placeBesideBlock(others);
    event.recordNew();
    if (!event.isNull()) kit.Events.fire(event);
  }

  drawLine(): void {
    const { iconXY_: anchor, xy } = this;
    this.view?.drawLine(anchor && Coordinate.difference(anchor, xy), this.width);
  }

  /** Hides or shows the comment of a block. */
  setVisible(visible: boolean): void {
    if (!this.view) return;
    this.view.root.style.display = visible ? "" : "none";
    if (visible && this.needsAutoPositioning_) this.placeBesideBlock();
  }

  getBoundingRectangle(): Blockly.utils.Rect {
    const { x, y } = this.xy;
    const left = this.workspace.RTL ? x - this.width : x;
    return new Rect(y, y + (this.minimized ? TOP_BAR_HEIGHT : this.height), left, left + this.width);
  }

  getSvgRoot(): SVGGElement {
    return (this.view as CommentView).root;
  }

  showContextMenu(event: MouseEvent): void {
    if (this.workspace.isReadOnly()) return;
    const items = [{ text: Blockly.Msg.DELETE_COMMENT, callback: () => this.remove() }];
    showMenuOf(this, event, withDynamicItems(items, "comments"), this.workspace.RTL);
  }

  /** Deletes it for the user: with its block's record when it belongs to one. */
  private remove(): void {
    if (this.block_) this.block_.setCommentText(null);
    else this.dispose();
  }

  private layOut(): void {
    this.view?.layOut(this.width, this.height, this.minimized, this.text);
    this.drawLine();
    this.workspace.resizeContents?.();
  }

  dispose(): void {
    if (this.disposed) return;
    if (this.block_?.comment === this && !this.block_.isDeadOrDying()) {
      this.block_.setCommentText(null);
      return;
    }
    this.finishTyping();
    kit.Events.fire(new kit.Events.CommentDelete(this));
    this.disposeQuietly();
  }

  /** Takes the comment away with its block, whose own event tells of both. */
  disposeQuietly(): void {
    this.disposed = true;
    closeMenuOf(this);
    clearTimeout(this.timer);
    typing.delete(this);
    if (this.block_) this.workspace.removeTopBoundedElement?.(this as never);
    else this.workspace.removeTopComment(this as never);
    commentsOf(this.workspace).delete(this.id);
    this.view?.dispose();
    this.workspace.resizeContents?.();
  }

  // What the library asks of things that can be dragged along and focused

  canBeFocused = (): boolean => false;
  isMovable = (): boolean => !this.workspace.isReadOnly();
  isDeletable = (): boolean => true;
  isDeadOrDying = (): boolean => this.disposed;
}
