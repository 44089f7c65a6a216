// Three kinds of places where add-ons take part. Without an entry each of them passes through.

function logFailure(id: string, error: unknown): void {
  console.error(`The hook entry "${id}" failed and is passed over:`, error);
}

/** Entries by id, in the order in which the ids first came. The same id replaces its entry in place. */
class Entries<Entry> {
  #entries = new Map<string, Entry>();

  protected get entries(): [string, Entry][] {
    return [...this.#entries];
  }

  protected put(id: string, entry: Entry, isFirst = false): () => void {
    if (isFirst && !this.#entries.has(id)) this.#entries = new Map([[id, entry], ...this.#entries]);
    else this.#entries.set(id, entry);
    this.changed();
    return () => {
      if (this.#entries.get(id) !== entry) return;
      this.#entries.delete(id);
      this.changed();
    };
  }

  /** Called on every change of the entries. */
  changed(): void {}
}

/** A value that every entry may replace on its way to the screen. */
export class Filter<Value, Context> extends Entries<(value: Value, context: Context) => Value> {
  readonly #listeners = new Set<() => void>();
  /** Grows whenever a value must be computed anew. */
  version = 0;

  /** Returns how to take the entry out again. With `first`, others get what this one has made, whenever they came. */
  add(id: string, change: (value: Value, context: Context) => Value, { first = false } = {}): () => void {
    return this.put(id, change, first);
  }

  apply(value: Value, context: Context): Value {
    let result = value;
    for (const [id, change] of this.entries) {
      try {
        result = change(result, context);
      } catch (error) {
        logFailure(id, error);
      }
    }
    return result;
  }

  /** Draws everything anew that shows a value of this filter. */
  override changed(): void {
    this.version++;
    for (const listener of this.#listeners) listener();
  }

  readonly subscribe = (listener: () => void): (() => void) => {
    this.#listeners.add(listener);
    return () => this.#listeners.delete(listener);
  };
}

type Link<Event, Result> = (event: Event, next: () => Result) => Result;

/** An act of the editor that entries stand around. An entry that does not call `next` replaces the act. */
export class Chain<Event, Result> extends Entries<Link<Event, Result>> {
  /** Returns how to take the entry out again. */
  add(id: string, link: Link<Event, Result>): () => void {
    return this.put(id, link);
  }

  run(event: Event, own: () => Result): Result {
    const entries = this.entries;
    const runFrom = (position: number): Result => {
      if (position === entries.length) return own();
      const [id, link] = entries[position];
      let rest: { value: Result } | { error: unknown } | undefined;
      const next = () => {
        if (!rest) {
          try {
            rest = { value: runFrom(position + 1) };
          } catch (error) {
            rest = { error };
          }
        }
        if ("error" in rest) throw rest.error;
        return rest.value;
      };
      try {
        return link(event, next);
      } catch (error) {
        // A failure of the act itself belongs to the caller; only the entry's own is passed over.
        if (!(rest && "error" in rest && rest.error === error)) logFailure(id, error);
        return next();
      }
    };
    return runFrom(0);
  }
}

/** News without an answer. */
export class Signal<Event> extends Entries<(event: Event) => void> {
  /** Returns how to stop listening. */
  on(id: string, listener: (event: Event) => void): () => void {
    return this.put(id, listener);
  }

  send(event: Event): void {
    for (const [id, listener] of this.entries) {
      try {
        listener(event);
      } catch (error) {
        logFailure(id, error);
      }
    }
  }
}

type Operations = Record<string, (...values: any[]) => unknown>;

/**
 * Operations that mounted components carry out. `unmounted` says what each does while no component provides it; the
 * component that provided an operation last has it.
 */
export function operations<Kind extends Operations>(
  unmounted: Kind,
): Kind & { provide(given: Partial<Kind>): () => void } {
  const providers: Partial<Kind>[] = [];
  const current = (name: string) => providers.findLast((given) => given[name])?.[name] ?? unmounted[name];
  const calls = Object.keys(unmounted).map((name) => [name, (...values: unknown[]) => current(name)(...values)]);
  return {
    ...(Object.fromEntries(calls) as Kind),
    provide(given) {
      providers.push(given);
      return () => {
        const position = providers.indexOf(given);
        if (position !== -1) providers.splice(position, 1);
      };
    },
  };
}
