import type { Edit } from "../messages.ts";

/**
 * What a client has done and the host may not know of, oldest first. It is kept until the host says that it has it, and
 * sent again after a lost connection.
 */
export class Outbox {
  #edits: Edit[] = [];

  get edits(): readonly Edit[] {
    return this.#edits;
  }

  get eventIds(): string[] {
    return this.#edits.map(({ payload }) => payload.eventId);
  }

  add(edit: Edit): void {
    // Where sprites are changes all the time, and only the newest place counts.
    if (edit.type === "targets-update") this.#edits = this.#edits.filter(({ type }) => type !== edit.type);
    this.#edits.push(edit);
  }

  /** The host has all edits up to this number. */
  confirm(number: number): void {
    this.keep(({ payload }) => payload.number > number);
  }

  keep(isOpen: (edit: Edit) => boolean): void {
    this.#edits = this.#edits.filter(isOpen);
  }
}
