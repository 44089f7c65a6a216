import type { Edit, EditPayloads, EditType } from "../messages.ts";

type Apply<Type extends EditType> = (payload: EditPayloads[Type], origin: string) => void | Promise<void>;

/** What the stream needs of the room around it. */
export interface EditRoom {
  /** Edits made here are told to the others. */
  isShared(): boolean;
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
    const eventId = `${this.#room.mark().eventOrigin}-${Date.now()}-${Math.random().toString(36).slice(2, 8)}`;
    this.#room.send({ type, payload: { ...payload, ...this.#room.mark(), eventId } } as Edit);
  }

  /** A change that came in. Settles when it is carried out here; false if it could not be. */
  receive(edit: Edit): Promise<boolean> {
    this.#waiting++;
    const done = this.#last.then(async () => {
      try {
        await this.quietly(() => this.#appliers.get(edit.type)?.(edit.payload, edit.payload.eventOrigin));
        return true;
      } catch (error) {
        console.warn(`An edit of the room (${edit.type}) could not be carried out:`, error);
        return false;
      } finally {
        this.#waiting--;
      }
    });
    this.#last = done.then(() => {});
    return done;
  }
}
