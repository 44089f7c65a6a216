import { guiLog } from "../../lib/log.ts";
import type { Edit, EditPayloads, EditType } from "../messages.ts";
import { Outbox } from "./outbox.ts";

type Apply<Type extends EditType> = (payload: EditPayloads[Type], origin: string) => void | Promise<void>;

/** What the stream needs of the room around it. */
export interface EditRoom {
  /** Edits made here are told to the others. */
  isShared(): boolean;
  isHost(): boolean;
  /** To the host; on the host to every member that has the project. */
  send(edit: Edit): void;
  /** From the host to all of these but the one who made it. */
  passOn(edit: Edit): void;
  /** Own peer id, and the project that the room is working on. */
  mark(): { eventOrigin: string; project: string };
}

/** What the user is doing and has not become an edit yet. */
export interface LocalWork {
  /** Publishes what was held back for a moment. Called before another edit goes out or comes in, so that all keep their order. */
  flush?(): void;
  /** The user is in the middle of something that must not be disturbed, such as a drag or an open field. */
  isBusy?(): boolean;
}

/** One feature that fails keeps neither the others nor the edits that follow from going on. */
function guard(act: () => void): void {
  try {
    act();
  } catch (error) {
    guiLog.error("A part of the room failed:", error);
  }
}

/** So many edits back, one that comes a second time is known. */
const MEMORY = 10_000;

class KnownIds {
  readonly #ids = new Set<string>();

  /** False when it was known. */
  add(id: string): boolean {
    if (this.#ids.has(id)) return false;
    this.#ids.add(id);
    if (this.#ids.size > MEMORY) this.#ids.delete(this.#ids.values().next().value!);
    return true;
  }

  has(id: string): boolean {
    return this.#ids.has(id);
  }
}

/**
 * All changes of the project on their way: those made here go out, those of others are carried out here one after
 * another, in the order in which they came. Whoever watches for changes of the user asks `isApplying` first: an echo is
 * told by where it comes from, never by time.
 */
export class EditStream {
  readonly #room: EditRoom;
  readonly #appliers = new Map<EditType, Apply<any>>();
  /** How many `quietly` are on the call stack. */
  #depth = 0;
  #last: Promise<void> = Promise.resolve();
  /** The project for which is counted. */
  #counted = "";
  #made = 0;
  #confirmed = 0;
  /** The last edit of each other member that was carried out. */
  #carriedOut: Record<string, number> = {};
  readonly #known = new KnownIds();
  /** Where sprites are is told all the time. These would soon push out the others, which somebody may send again. */
  readonly #knownPlaces = new KnownIds();
  readonly #watchers: ((edit: Edit) => void)[] = [];
  /** Features add theirs. */
  readonly localWork: LocalWork[] = [];
  readonly outbox = new Outbox();
  #isFlushing = false;
  /** Own edits wait in the outbox until the host has said which of them it lacks. */
  #isAway = false;

  constructor(room: EditRoom) {
    this.#room = room;
  }

  /** The change that happens right now comes from elsewhere, so it is not to be told. */
  get isApplying(): boolean {
    return this.#depth > 0;
  }

  /** Everything that was done here up to now is an edit afterwards. */
  flush(): void {
    if (this.#isFlushing || this.isApplying) return;
    this.#isFlushing = true;
    for (const work of this.localWork) guard(() => work.flush?.());
    this.#isFlushing = false;
  }

  get isBusy(): boolean {
    return this.localWork.some((work) => work.isBusy?.());
  }

  /** Whether the edit with this id has been carried out or made here. */
  readonly knows = (eventId: string): boolean => this.#known.has(eventId) || this.#knownPlaces.has(eventId);

  /** False when it was known. */
  #remember({ type, payload }: Edit): boolean {
    return (type === "targets-update" ? this.#knownPlaces : this.#known).add(payload.eventId);
  }

  /** Number of the last edit that was made here. */
  get made(): number {
    this.#count();
    return this.#made;
  }

  /**
   * The last own edit that stands before the one being carried out in the host's order. Those after it have to hold on
   * top of what comes in.
   */
  get confirmed(): number {
    this.#count();
    return this.#room.isHost() ? this.#made : this.#confirmed;
  }

  #count(): void {
    const { project } = this.#room.mark();
    if (project === "" || project === this.#counted) return;
    this.#counted = project;
    this.#made = this.#confirmed = 0;
    this.#carriedOut = {};
    this.outbox.keep(({ payload }) => payload.project === project);
  }

  /** The room was left. */
  reset(): void {
    this.#counted = "";
    this.#made = this.#confirmed = 0;
    this.#isAway = false;
    this.outbox.keep(() => false);
  }

  /** On the host: the last edit of a member that was carried out; 0 for none. */
  carriedOutOf(member: string): number {
    this.#count();
    return Object.hasOwn(this.#carriedOut, member) ? this.#carriedOut[member]! : 0;
  }

  /** A member has gone. It comes back with another id, and every edit names all that are kept. */
  forget(member: string): void {
    const { [member]: _last, ...others } = this.#carriedOut;
    this.#carriedOut = others;
  }

  /** Runs `act`; what it changes before it returns is not told to the others. */
  quietly<Result>(act: () => Result): Result {
    this.#depth++;
    try {
      return act();
    } finally {
      this.#depth--;
    }
  }

  /**
   * How an edit is carried out. It runs quietly up to its first `await`; afterwards it wraps each change in `quietly`.
   * The next edit waits for its promise.
   */
  register<Type extends EditType>(type: Type, apply: Apply<Type>): void {
    this.#appliers.set(type, apply);
  }

  /** A change that was made here. */
  publish<Type extends EditType>(type: Type, payload: EditPayloads[Type]): void {
    if (this.isApplying || !this.#room.isShared()) return;
    this.flush();
    this.#count();
    const isHost = this.#room.isHost();
    const mark = this.#room.mark();
    const eventId = `${mark.eventOrigin}-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`;
    const order = isHost ? { after: { ...this.#carriedOut } } : {};
    const edit = { type, payload: { ...payload, ...mark, eventId, number: ++this.#made, ...order } } as Edit;
    this.#remember(edit);
    if (!isHost) this.outbox.add(edit);
    if (!this.#isAway) this.#room.send(edit);
    this.#tellWatchers(edit);
  }

  /** The host has carried out this user's edits up to that number. */
  confirm(number: number): void {
    this.#count();
    this.#confirmed = Math.max(this.#confirmed, Math.min(number, this.#made));
    this.outbox.confirm(number);
  }

  /** After a lost connection: what the host lacks is not known yet. */
  pause(): void {
    this.#isAway = true;
  }

  /** The host has these and lacks the rest, which goes out now. The numbers of the edits stay. */
  resume(confirmed: readonly string[]): void {
    this.#count();
    const known = new Set(confirmed);
    this.outbox.keep(({ payload }) => !known.has(payload.eventId));
    const { edits } = this.outbox;
    this.#confirmed = edits[0] ? edits[0].payload.number - 1 : this.#made;
    this.#isAway = false;
    for (const { type, payload } of edits) {
      this.#room.send({ type, payload: { ...payload, ...this.#room.mark() } } as Edit);
    }
  }

  /** Carries out, in this window alone, what the new copy of the project lacks. */
  async add<Type extends EditType>(type: Type, payload: EditPayloads[Type]): Promise<void> {
    try {
      await this.quietly(() => this.#appliers.get(type)?.(payload, this.#room.mark().eventOrigin));
    } catch (error) {
      console.warn(`An edit (${type}) could not be made in the new copy of the project:`, error);
    }
  }

  /** Does something at its turn among the edits that come in; those behind it wait until it is done. */
  inOrder<Result>(act: () => Result | Promise<Result>): Promise<Result> {
    const done = this.#last.then(act);
    this.#last = done.then(
      () => {},
      () => {},
    );
    return done;
  }

  /**
   * A change that came in. Settles when it is carried out here; false if it was not. The host then tells the others,
   * with its place in the order.
   */
  receive(edit: Edit): Promise<boolean> {
    return this.inOrder(() => this.#carryOut(edit));
  }

  async #carryOut(edit: Edit): Promise<boolean> {
    const { type, payload } = edit;
    const isHost = this.#room.isHost();
    // Of a project that is no longer open, or not yet.
    if (payload.project !== this.#room.mark().project) return false;
    this.flush();
    this.#count();
    if (!isHost) this.#confirmed = this.#ownNumberIn(payload.after) ?? this.#confirmed;
    try {
      // After a lost connection an edit may come a second time.
      if (!this.#remember(edit)) return false;
      await this.quietly(() => this.#appliers.get(type)?.(payload, payload.eventOrigin));
      if (isHost) {
        payload.after = { ...this.#carriedOut };
        // At once, so that whatever the host says next builds on it.
        this.#room.passOn(edit);
      }
      return true;
    } catch (error) {
      console.warn(`An edit of the room (${type}) could not be carried out:`, error);
      return false;
    } finally {
      this.#carriedOut = { ...this.#carriedOut, [payload.eventOrigin]: payload.number };
      this.#tellWatchers(edit);
    }
  }

  /** Calls `listener` after each edit, whoever made it. */
  watch(listener: (edit: Edit) => void): void {
    this.#watchers.push(listener);
  }

  #tellWatchers(edit: Edit): void {
    for (const listener of this.#watchers) guard(() => listener(edit));
  }

  #ownNumberIn(after: unknown): number | undefined {
    const { eventOrigin } = this.#room.mark();
    if (typeof after !== "object" || after === null || !Object.hasOwn(after, eventOrigin)) return undefined;
    const number = (after as Record<string, unknown>)[eventOrigin];
    return typeof number === "number" ? number : undefined;
  }
}
