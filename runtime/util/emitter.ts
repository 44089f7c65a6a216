import { createLogger } from "./logger.ts";

/** Names of events, each with the values that its listeners get. */
type EventTable<Events> = { [Name in keyof Events]: unknown[] };
type NameOf<Events> = keyof Events & string;

export type Listener<Values extends unknown[]> = (...values: Values) => void;
/** Listeners by the name of their event. */
export type Listeners<Events extends EventTable<Events>> = { [Name in keyof Events]?: Listener<Events[Name]> };

interface Entry {
  listener: Listener<any[]>;
  once: boolean;
}

const log = createLogger("vm");

/** Named events. A listener that throws is logged; the others and the caller go on. */
export class Emitter<Events extends EventTable<Events>> {
  private readonly entries = new Map<string, Entry[]>();

  on<Name extends NameOf<Events>>(event: Name, listener: Listener<Events[Name]>): this {
    this.add(event, listener, false);
    return this;
  }

  once<Name extends NameOf<Events>>(event: Name, listener: Listener<Events[Name]>): this {
    this.add(event, listener, true);
    return this;
  }

  off<Name extends NameOf<Events>>(event: Name, listener: Listener<Events[Name]>): this {
    const entries = this.entries.get(event);
    const index = entries ? entries.findIndex((entry) => entry.listener === listener) : -1;
    // A new list, since the old one may just be read by `emit`.
    if (entries && index >= 0) this.entries.set(event, entries.toSpliced(index, 1));
    return this;
  }

  addListener<Name extends NameOf<Events>>(event: Name, listener: Listener<Events[Name]>): this {
    return this.on(event, listener);
  }

  removeListener<Name extends NameOf<Events>>(event: Name, listener: Listener<Events[Name]>): this {
    return this.off(event, listener);
  }

  /** Adds several listeners, and gives the function that takes them off again. */
  listen(listeners: Listeners<Events>): () => void {
    const pairs = Object.entries(listeners) as [NameOf<Events>, Listener<any[]>][];
    for (const [event, listener] of pairs) this.on(event, listener);
    return () => {
      for (const [event, listener] of pairs) this.off(event, listener);
    };
  }

  /** Calls the listeners at once; true when there was one. */
  emit<Name extends NameOf<Events>>(event: Name, ...values: Events[Name]): boolean {
    const entries = this.entries.get(event);
    if (!entries || entries.length === 0) return false;
    for (const entry of entries) {
      if (entry.once) this.off(event, entry.listener);
      try {
        entry.listener.apply(this, values);
      } catch (error) {
        log.error(`a listener of ${event} failed`, error);
      }
    }
    return true;
  }

  private add(event: string, listener: Listener<any[]>, once: boolean): void {
    this.entries.set(event, [...(this.entries.get(event) ?? []), { listener, once }]);
  }
}
