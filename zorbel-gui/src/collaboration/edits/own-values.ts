import type { Collaboration } from "../room/room.ts";

/** Knows which values this user has told so lately that the host has them after the edit that comes in now. */
export class OwnValues {
  /** Of the last edit that told a value, by the value's name. */
  readonly #numbers = new Map<string, number>();

  constructor(private readonly collaboration: Pick<Collaboration, "edits" | "events" | "vm">) {
    const { events, vm } = collaboration;
    // The edits of each room and project are counted anew.
    events.on("disconnected", () => this.#numbers.clear());
    vm.runtime.on("PROJECT_LOADED", () => this.#numbers.clear());
  }

  /** The last edit that was made here tells this value. */
  note(name: string): void {
    this.#numbers.set(name, this.collaboration.edits.made);
  }

  /** Others' values of that name come too late. */
  holds(name: string): boolean {
    return (this.#numbers.get(name) ?? 0) > this.collaboration.edits.confirmed;
  }
}
