import { UNKNOWN } from "./input-type.ts";

/** What is known of the variables at one place of a script. */
export class TypeState {
  /** Types by key; a variable that is missing can hold anything. */
  private types = new Map<string, number>();
  /** Variables that were written on the way here, also by custom blocks. */
  private written = new Set<string>();
  /** Others had a turn, so nothing that was known before counts. */
  private forgotten = false;

  get(key: string): number {
    return this.types.get(key) ?? UNKNOWN;
  }

  set(key: string, type: number): void {
    this.types.set(key, type);
    this.written.add(key);
  }

  forget(): void {
    this.types.clear();
    this.forgotten = true;
  }

  copy(): TypeState {
    const copy = new TypeState();
    copy.types = new Map(this.types);
    copy.written = new Set(this.written);
    copy.forgotten = this.forgotten;
    return copy;
  }

  /** Two ways meet: either may have been taken. True when this state changed. */
  join(other: TypeState): boolean {
    let changed = false;
    for (const [key, type] of this.types) {
      const joined = type | other.get(key);
      if (joined === type) continue;
      if (joined === UNKNOWN) this.types.delete(key);
      else this.types.set(key, joined);
      changed = true;
    }
    for (const key of other.written) this.written.add(key);
    this.forgotten ||= other.forgotten;
    return changed;
  }

  /** A custom block has run; `end` is the state at its end, where nothing was known at its start. */
  apply(end: TypeState): void {
    if (end.forgotten) this.forget();
    for (const key of end.written) this.set(key, end.get(key));
  }
}
