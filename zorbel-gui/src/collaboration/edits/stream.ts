import type { Edit, EditMark, EditPayloads, EditType } from "../messages.ts";

type Apply<Type extends EditType> = (payload: EditPayloads[Type], origin: string) => void | Promise<void>;

/** What the stream needs of the room around it. */
export interface EditRoom {
  /** Edits made here are told to the others. */
  isShared(): boolean;
  isHost(): boolean;
  /** To the host; on the host to every member that has the project. */
  send(edit: Edit): void;
  /** Own peer id, and the project that the room is working on. */
  mark(): { eventOrigin: string; project: number };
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
  #waiting = 0;
  /** Member and project for which is counted; both begin anew after a lost connection. */
  #counted = "";
  #made = 0;
  #confirmed = 0;
  /** On the host: the last edit of each member that was carried out. */
  #carriedOut: Record<string, number> = {};

  constructor(room: EditRoom) {
    this.#room = room;
  }

  /** The change that happens right now comes from elsewhere, so it is not to be told. */
  get isApplying(): boolean {
    return this.#depth > 0;
  }

  /** No edit of others is waiting or under way. */
  get isIdle(): boolean {
    return this.#waiting === 0;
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
    const { eventOrigin, project } = this.#room.mark();
    const counted = `${project} ${eventOrigin}`;
    if (counted === this.#counted) return;
    this.#counted = counted;
    this.#made = this.#confirmed = 0;
    this.#carriedOut = {};
  }

  /** On the host: the last edit of a member that was carried out; 0 for none. */
  carriedOutOf(member: string): number {
    this.#count();
    return Object.hasOwn(this.#carriedOut, member) ? this.#carriedOut[member]! : 0;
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
    this.#count();
    const mark = this.#room.mark();
    const number = ++this.#made;
    const eventId = `${mark.eventOrigin}-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`;
    const after = this.#room.isHost() ? { after: { ...this.#carriedOut } } : {};
    this.#room.send({ type, payload: { ...payload, ...mark, eventId, number, ...after } } as Edit);
  }

  /** Edits that come in wait until this has ended, such as the loading of the project that they belong to. */
  waitFor(work: Promise<unknown>): void {
    const settled = work.then(
      () => {},
      () => {},
    );
    this.#last = this.#last.then(() => settled);
  }

  /**
   * A change that came in. Settles when it is carried out here; false if it could not be. On the host the payload then
   * says where it stands in the order, and is to be passed on as it is.
   */
  receive(edit: Edit): Promise<boolean> {
    this.#waiting++;
    const done = this.#last.then(async () => {
      const { payload } = edit;
      if (payload.project !== this.#room.mark().project) {
        this.#waiting--;
        return false;
      }
      try {
        this.#count();
        if (!this.#room.isHost()) this.#confirmed = this.#ownNumberIn(payload.after) ?? this.#confirmed;
        await this.quietly(() => this.#appliers.get(edit.type)?.(payload, payload.eventOrigin));
        return true;
      } catch (error) {
        console.warn(`An edit of the room (${edit.type}) could not be carried out:`, error);
        return false;
      } finally {
        if (this.#room.isHost()) this.#place(payload);
        this.#waiting--;
      }
    });
    this.#last = done.then(() => {});
    return done;
  }

  #ownNumberIn(after: unknown): number | undefined {
    const { eventOrigin } = this.#room.mark();
    if (typeof after !== "object" || after === null || !Object.hasOwn(after, eventOrigin)) return undefined;
    const number = (after as Record<string, unknown>)[eventOrigin];
    return typeof number === "number" ? number : undefined;
  }

  /** On the host: notes that an edit is carried out, and what was before it. */
  #place(payload: EditMark): void {
    const { eventOrigin, number } = payload;
    payload.after = { ...this.#carriedOut };
    if (Number.isSafeInteger(number)) this.#carriedOut = { ...this.#carriedOut, [eventOrigin]: number };
  }
}
