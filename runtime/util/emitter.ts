import { createLogger } from "./logger.ts";

type Listener = (...args: any[]) => void;

interface Entry {
  listener: Listener;
  once: boolean;
}

const log = createLogger("vm");

/** Named events. A listener that throws is logged; the others and the caller go on. */
export class Emitter {
  private readonly entries = new Map<string, Entry[]>();

  on(event: string, listener: Listener): this {
    this.add(event, listener, false);
    return this;
  }

  once(event: string, listener: Listener): this {
    this.add(event, listener, true);
    return this;
  }

  off(event: string, listener: Listener): this {
    const entries = this.entries.get(event);
    const index = entries ? entries.findIndex((entry) => entry.listener === listener) : -1;
    // A new list, since the old one may just be read by `emit`.
    if (entries && index >= 0) this.entries.set(event, entries.toSpliced(index, 1));
    return this;
  }

  addListener(event: string, listener: Listener): this {
    return this.on(event, listener);
  }

  removeListener(event: string, listener: Listener): this {
    return this.off(event, listener);
  }

  /** Calls the listeners at once; true when there was one. */
  emit(event: string, ...args: unknown[]): boolean {
    const entries = this.entries.get(event);
    if (!entries || entries.length === 0) return false;
    for (const entry of entries) {
      if (entry.once) this.off(event, entry.listener);
      try {
        entry.listener.apply(this, args);
      } catch (error) {
        log.error(`a listener of ${event} failed`, error);
      }
    }
    return true;
  }

  private add(event: string, listener: Listener, once: boolean): void {
    this.entries.set(event, [...(this.entries.get(event) ?? []), { listener, once }]);
  }
}
