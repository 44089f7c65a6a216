import type { Edit } from "../messages.ts";

/**
 * What a client has done and the host may not know of. It is kept until the host says that it has it, and done again
 * after a lost connection.
 */
export class Outbox {
  #edits: Edit[] = [];

  add(edit: Edit): void {
    // Where sprites are moves on all the time; only the newest place counts.
    if (edit.type !== "targets-update") this.#edits.push(edit);
  }

  /** The host has all edits of that member up to this number. */
  confirm(member: string, number: number): void {
    this.#edits = this.#edits.filter(({ payload }) => payload.eventOrigin !== member || payload.number > number);
  }

  get eventIds(): string[] {
    return this.#edits.map(({ payload }) => payload.eventId);
  }

  /** Empties it and gives what belongs to this project and is not among the confirmed. */
  take(project: number, confirmed: readonly string[]): Edit[] {
    const known = new Set(confirmed);
    const missing = this.#edits.filter(({ payload }) => payload.project === project && !known.has(payload.eventId));
    this.#edits = [];
    return missing;
  }
}
