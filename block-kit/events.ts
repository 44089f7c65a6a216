import * as Blockly from "blockly/core";
import type { BlockSvg } from "./blocks/block-svg.ts";
import { settleComments } from "./comments/block-comment.ts";
import { KitEvent, storedPlace } from "./event-base.ts";
import { type CommentOfKit, commentEvents } from "./events-comment.ts";
import { variableEvents } from "./events-variable.ts";
import { variableNow } from "./fields/variable-reference.ts";
import { kit } from "./kit.ts";
import { eventQueue } from "./seams.ts";
import { matching, nextOf, slotOf } from "./xml-read.ts";

declare module "./kit.ts" {
  interface Kit {
    Events: EventsOfKit;
  }
}

/** Ids of a block and of everything inside and below it, covered shadows too. */
const idsIn = (xml: Element): string[] =>
  [xml, ...xml.querySelectorAll("block, shadow")].map((element) => element.getAttribute("id") ?? "");

export class BlockCreate extends KitEvent {
  static override readonly fields = ["xml", "ids"];
  override type = "create";
  declare xml: Element;
  declare ids: string[];

  constructor(block?: Blockly.Block) {
    super(block);
    if (!block) return;
    this.xml = kit.Xml.blockToDomWithXY(block);
    this.ids = idsIn(this.xml);
    if (block.isShadow()) this.recordUndo = false;
  }

  override run(forward: boolean): void {
    if (forward) addBlock(this.xml, this.getEventWorkspace_());
    else removeBlocks(this);
  }
}

class BlockDelete extends KitEvent {
  static override readonly fields = ["oldXml", "ids"];
  override type = "delete";
  declare oldXml: Element;
  declare ids: string[];

  constructor(block?: Blockly.Block) {
    super(block);
    if (!block) return;
    this.oldXml = kit.Xml.blockToDomWithXY(block);
    this.ids = idsIn(this.oldXml);
    if (block.isShadow()) this.recordUndo = false;
  }

  override run(forward: boolean): void {
    if (forward) removeBlocks(this);
    else addBlock(this.oldXml, this.getEventWorkspace_());
  }
}

function addBlock(xml: Element, workspace: Blockly.Workspace): void {
  if (workspace.getBlockById(xml.getAttribute("id") ?? "")) return;
  // The same step may move the blocks right afterwards.
  settleComments(kit.Xml.domToWorkspaceBlock(withoutKnown(xml, workspace), workspace));
}

/** Others may have kept a part of a script that was deleted. That part stays where it is now. */
function withoutKnown(xml: Element, workspace: Blockly.Workspace): Element {
  const isKnown = (id: string | null) => id !== null && workspace.getBlockById(id) !== null;
  if (!idsIn(xml).some(isKnown)) return xml;
  const left = xml.cloneNode(true) as Element;
  for (const block of left.querySelectorAll("block")) {
    if (!isKnown(block.getAttribute("id"))) continue;
    const slot = block.parentElement;
    block.remove();
    if (slot?.children.length === 0) slot.remove();
  }
  return left;
}

function removeBlocks(event: BlockCreate | BlockDelete): void {
  const block = event.getEventWorkspace_().getBlockById(event.blockId ?? "");
  if (!block) {
    console.warn(`There is no block ${event.blockId} to take away`);
    return;
  }
  // What others have put in or below it stays.
  const own = new Set(event.ids);
  for (const inner of block.getDescendants(false)) {
    const parent = inner.getParent();
    if (parent && own.has(parent.id) && !own.has(inner.id) && !inner.isShadow()) inner.unplug(false);
  }
  block.dispose(false);
}

interface Place {
  parentId?: string;
  inputName?: string;
  coordinate?: { x: number; y: number };
}

function isWithin(inner: Blockly.Block | null, outer: Blockly.Block): boolean {
  for (let block = inner; block; block = block.getParent()) if (block === outer) return true;
  return false;
}

/** The first of the blocks that go along with another one, in the step that is undone or redone. */
let between = { step: "", tops: new Map<string, string>() };

export class BlockMove extends KitEvent {
  static override readonly fields = [
    "oldParentId",
    "oldInputName",
    "oldCoordinate",
    "newParentId",
    "newInputName",
    "newCoordinate",
  ];
  override type = "move";
  declare oldParentId?: string;
  declare oldInputName?: string;
  declare oldCoordinate?: { x: number; y: number };
  declare newParentId?: string;
  declare newInputName?: string;
  declare newCoordinate?: { x: number; y: number };
  /** Read by the library when it merges moves. */
  declare reason?: string[];

  constructor(block?: Blockly.Block) {
    super(block);
    if (!block) return;
    const { parentId, inputName, coordinate } = this.placeOf(block);
    Object.assign(this, { oldParentId: parentId, oldInputName: inputName, oldCoordinate: coordinate });
    if (block.isShadow()) this.recordUndo = false;
  }

  setReason(reason: string[]): void {
    this.reason = reason;
  }

  recordNew(): void {
    const block = this.getEventWorkspace_().getBlockById(this.blockId ?? "");
    if (!block) return;
    const { parentId, inputName, coordinate } = this.placeOf(block);
    Object.assign(this, { newParentId: parentId, newInputName: inputName, newCoordinate: coordinate });
  }

  private placeOf(block: Blockly.Block): Place {
    const parent = block.getParent();
    if (!parent) return { coordinate: storedPlace(block.workspace, block.getRelativeToSurfaceXY()) };
    return { parentId: parent.id, inputName: parent.getInputWithBlock(block)?.name };
  }

  override isNull(): boolean {
    return (
      this.oldParentId === this.newParentId &&
      this.oldInputName === this.newInputName &&
      this.oldCoordinate?.x === this.newCoordinate?.x &&
      this.oldCoordinate?.y === this.newCoordinate?.y
    );
  }

  /** Others may have put blocks between this one and the one where it was left. They go along in the whole step. */
  private movedBlock(forward: boolean): BlockSvg | null {
    const step = `${forward} ${this.group}`;
    if (between.step !== step) between = { step, tops: new Map() };
    const id = this.blockId ?? "";
    const block = this.getEventWorkspace_().getBlockById(between.tops.get(id) ?? id) as BlockSvg | null;
    const left = forward ? this.oldParentId : this.newParentId;
    for (let top = block; left && top; top = top.getParent()) {
      if (top.getParent()?.id !== left) continue;
      between.tops.set(id, top.id);
      return top;
    }
    return block;
  }

  override run(forward: boolean): void {
    const workspace = this.getEventWorkspace_();
    const block = this.movedBlock(forward);
    const parentId = forward ? this.newParentId : this.oldParentId;
    const parent = parentId ? workspace.getBlockById(parentId) : null;
    // In a room others may have put the place into this very block.
    if (!block || (parentId && !parent) || isWithin(parent, block)) {
      console.warn(`Block ${this.blockId} cannot go to ${parentId}`);
      return;
    }
    if (block.getParent()) block.unplug(false);
    const stored = forward ? this.newCoordinate : this.oldCoordinate;
    if (stored) {
      const to = storedPlace(workspace, stored);
      const from = block.getRelativeToSurfaceXY();
      block.moveBy(to.x - from.x, to.y - from.y);
      // Sums of fractions are not exact, but this is the very place from before.
      block.translate(to.x, to.y);
      return;
    }
    const inputName = forward ? this.newInputName : this.oldInputName;
    if (!parent) return;
    const target = inputName ? slotOf(parent, inputName, !!block.outputConnection) : nextOf(parent);
    matching(block, target).rejoin(target);
  }
}

export class BlockChange extends KitEvent {
  static override readonly fields = ["element", "name", "oldValue", "newValue"];
  override type = "change";
  declare element: string;
  declare name: string | null;
  declare oldValue: unknown;
  declare newValue: unknown;

  constructor(block?: Blockly.Block, element?: string, name?: string | null, oldValue?: unknown, newValue?: unknown) {
    super(block);
    if (block) Object.assign(this, { element, name, oldValue, newValue });
  }

  override isNull(): boolean {
    return this.oldValue === this.newValue;
  }

  override run(forward: boolean): void {
    const block = this.getEventWorkspace_().getBlockById(this.blockId ?? "") as BlockSvg | null;
    const value = forward ? this.newValue : this.oldValue;
    if (!block) console.warn(`There is no block ${this.blockId} to change`);
    else if (this.element === "field") {
      const field = block.getField(this.name ?? "");
      const isVariable = value && field?.referencesVariables();
      // Without the variable the field stays as it is.
      field?.setValue(isVariable ? variableNow(field, String(value))?.getId() : value);
    } else if (this.element === "mutation") {
      block.domToMutation?.(typeof value === "string" ? kit.Xml.textToDom(value || "<mutation/>") : (value as Element));
      kit.Events.fire(new BlockChange(block, "mutation", null, forward ? this.oldValue : this.newValue, value));
    }
  }
}

/** One key typed into a text. The step that can be undone follows when the editor closes. */
export class BlockTyping extends BlockChange {
  constructor(block?: Blockly.Block, name?: string | null, oldValue?: unknown, newValue?: unknown) {
    super(block, "field", name, oldValue, newValue);
    this.recordUndo = false;
    // A group of its own keeps the library from merging the final step into it.
    this.group = Blockly.utils.idGenerator.genUid();
  }
}

/** `ui` events change nothing in the project; "stackClick" asks to run or stop a script. */
export class Ui extends KitEvent {
  static override readonly fields = ["element", "oldValue", "newValue"];
  override type = "ui";
  override isUiEvent = true;
  declare element: string;
  declare oldValue: unknown;
  declare newValue: unknown;

  constructor(block?: Blockly.Block | null, element?: string, oldValue?: unknown, newValue?: unknown) {
    super(block ?? undefined);
    Object.assign(this, { element, oldValue, newValue });
    this.recordUndo = false;
  }
}

/** Dragged blocks leave or enter the code area. */
export class DragOutside extends KitEvent {
  static override readonly fields = ["outside"];
  override type = "drag_outside";
  override isUiEvent = true;
  declare outside: boolean;

  constructor(block?: Blockly.Block, outside = false) {
    super(block);
    this.outside = outside;
    this.recordUndo = false;
  }
}

export class DragEnd extends KitEvent {
  static override readonly fields = ["outside", "xml"];
  override type = "drag_end";
  override isUiEvent = true;
  declare outside: boolean;
  private written: Element | null = null;

  constructor(
    private readonly block?: Blockly.Block,
    outside = false,
  ) {
    super(block);
    this.outside = outside;
    this.recordUndo = false;
    // Outside the code area a fresh block is gone before anybody hears of it.
    if (outside) this.written = this.xml;
  }

  /** The dragged blocks. Long scripts take a while to write, and mostly nobody asks. */
  get xml(): Element | null {
    const { block } = this;
    return this.written ?? (block && !block.isDeadOrDying() ? kit.Xml.blockToDomWithXY(block) : null);
  }
  set xml(xml: Element | null) {
    this.written = xml;
  }
}

const classes = {
  BlockCreate,
  BlockDelete,
  BlockMove,
  BlockTyping,
  // Registered after the typing, whose type it shares.
  BlockChange,
  ...variableEvents,
  Ui,
  DragOutside,
  DragEnd,
  ...commentEvents,
};

type Classes = typeof classes;

export interface EventsOfKit extends Omit<typeof Blockly.Events, keyof Classes | "fromJson">, Classes {
  flush(): void;
  getQueue(): Blockly.Events.Abstract[];
  fromJson(json: Record<string, unknown>, workspace: Blockly.Workspace): Blockly.Events.Abstract;
}

export const events: EventsOfKit = {
  ...Blockly.Events,
  ...classes,

  /** Delivers all waiting events now, in order. */
  flush(): void {
    const waiting = eventQueue().splice(0);
    for (const event of Blockly.Events.filter(waiting)) {
      const workspace = event.workspaceId ? Blockly.Workspace.getById(event.workspaceId) : null;
      workspace?.fireChangeListener(event);
    }
  },

  /** The waiting events, oldest first. */
  getQueue(): Blockly.Events.Abstract[] {
    return [...eventQueue()];
  },

  fromJson(json: Record<string, unknown>, workspace: Blockly.Workspace): Blockly.Events.Abstract {
    return Blockly.Events.fromJson(json as never, workspace);
  },
};

export type { CommentOfKit };

/** After so many milliseconds, events that wait for a frame go out while none is drawn. */
const HIDDEN_DELAY = 100;

export function installEvents(): void {
  const { Type, register } = Blockly.registry;
  for (const eventClass of Object.values(classes)) {
    register(Type.EVENT, new (eventClass as new () => KitEvent)().type, eventClass as never, true);
  }
  register(Type.EVENT, "block_field_intermediate_change", BlockTyping as never, true);
  kit.Events = events;
  const followVisibility = () => {
    const queue = eventQueue();
    Reflect.deleteProperty(queue, "push");
    if (!document.hidden) return;
    const flushLater = () => void setTimeout(() => queue.length && kit.Events.flush(), HIDDEN_DELAY);
    if (queue.length) flushLater();
    queue.push = (...waiting) => {
      flushLater();
      return Array.prototype.push.apply(queue, waiting);
    };
  };
  document.addEventListener("visibilitychange", followVisibility);
  if (document.hidden) followVisibility();
}
