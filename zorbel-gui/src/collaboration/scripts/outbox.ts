import type { Target } from "#runtime/model/target.ts";
import type { WorkspaceEvent } from "#runtime/model/workspace-events.ts";
import type { EditStream } from "../edits/stream.ts";
import type { WrittenEvent } from "../messages.ts";
import { carryOut, isOverAnother } from "./carry-out.ts";
import { differenceOf } from "./difference.ts";
import type { OwnAct } from "./history.ts";
import type { ScriptsState } from "./scripts-state.ts";
import { readEvent, writeEvent } from "./written-events.ts";

/** Between two messages about the same text while it is typed, or the same slider while it is dragged; milliseconds. */
const REST = 40;

/** What was done in one go. */
interface Message extends OwnAct {
  target: Target;
  before: ScriptsState;
  events: WrittenEvent[];
}

/** What is being typed into: a field, or a comment. */
function fieldOf({ type, element, blockId, name, commentId, newContents }: WrittenEvent): string | null {
  if (type === "change" && element === "field") return `${blockId} ${name}`;
  return type === "comment_change" && Object.keys(newContents as object).join() === "text" ? `${commentId}` : null;
}

/** A new block that went back into the palette: nobody needs to hear of it. */
function isUnmade({ type, blockId }: WrittenEvent, waiting: WrittenEvent[]): boolean {
  const made =
    type === "delete" ? waiting.findIndex((event) => event.type === "create" && event.blockId === blockId) : -1;
  if (made < 0 || waiting.slice(made).some((event) => event.blockId !== blockId)) return false;
  waiting.splice(made);
  return true;
}

/**
 * The agent puts a new script in the place of the old one, with the same ids. The others are told what is new in it, so that
 * what they change in the same moment stays.
 */
function tellDifference(message: Message, latest: readonly WorkspaceEvent[]): void {
  const { before, events, target } = message;
  const made = new Set(latest.flatMap(({ type, ids = [] }) => (type === "create" ? ids : [])));
  if (!events.some(({ type, blockId }) => type === "delete" && made.has(String(blockId)))) return;
  const variables = events.filter(({ type }) => type.startsWith("var_"));
  events.splice(0, events.length, ...variables, ...differenceOf(before, target).map(readEvent));
  message.isRewritten = true;
}

/** Changes of scripts on their way out. What belongs together travels together; typed texts send their newest state. */
export class Outbox {
  readonly #edits: EditStream;
  #message: Message | null = null;
  #timer: ReturnType<typeof setTimeout> | undefined;
  /** The field that was told of last, and when. */
  #lastField: string | null = null;
  #lastTime = 0;

  /** `isDragging`: the others learn of a drag when it ends, or they would see blocks without a place. */
  constructor(
    edits: EditStream,
    readonly isDragging: () => boolean,
  ) {
    this.#edits = edits;
  }

  add(target: Target, events: readonly WorkspaceEvent[], before: ScriptsState): OwnAct {
    if (this.#message && this.#message.target !== target) this.#leave(this.#message);
    this.#message ??= this.#open(target, before);
    const { events: waiting } = this.#message;
    for (const event of events.flatMap((each) => writeEvent(each, target))) {
      const field = fieldOf(event);
      if (field && waiting.length > 0 && fieldOf(waiting.at(-1)!) === field) {
        const { oldContents } = waiting.pop()!;
        if (oldContents) event.oldContents = oldContents;
      }
      if (!isUnmade(event, waiting)) waiting.push(event);
    }
    if (!this.isDragging()) tellDifference(this.#message, events);
    const only = waiting.length === 1 ? fieldOf(waiting[0]!) : null;
    const wait = only && only === this.#lastField ? this.#lastTime + REST - performance.now() : 0;
    clearTimeout(this.#timer);
    if (wait > 0) this.#timer = setTimeout(() => this.send(), wait);
    else queueMicrotask(() => this.send());
    return this.#message;
  }

  #open(target: Target, before: ScriptsState): Message {
    const events: WrittenEvent[] = [];
    // As the others will do it.
    const redo = () => carryOut(target, events.map(readEvent));
    return { target, before, events, number: null, redo };
  }

  send(): void {
    const message = this.#message;
    if (!message || this.isDragging()) return;
    if (this.#edits.isApplying) queueMicrotask(() => this.send());
    else this.#leave(message);
  }

  #leave(message: Message): void {
    clearTimeout(this.#timer);
    this.#message = null;
    const { target, events } = message;
    if (events.length === 0) {
      // Nothing to do again either.
      message.number = 0;
      return;
    }
    this.#lastField = events.length === 1 ? fieldOf(events[0]!) : null;
    this.#lastTime = performance.now();
    for (const event of events) {
      const made = event.type === "create" && target.blocks.getBlock(String(event.blockId));
      if (made && isOverAnother(target.blocks, made)) event.isTwin = true;
    }
    const [event, ...more] = events;
    const name = { targetId: target.id, targetName: target.getName(), isStage: target.isStage };
    this.#edits.publish("block-event", { ...name, event: event!, ...(more.length > 0 ? { more } : {}) });
    message.number = this.#edits.made;
  }
}
