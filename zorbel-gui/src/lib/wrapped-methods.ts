type Method = (...values: any[]) => unknown;
export type MethodName<Owner> = {
  [Name in keyof Owner]: Owner[Name] extends Method | undefined ? Name : never;
}[keyof Owner];
type MethodOf<Owner, Name extends keyof Owner> = Extract<OmitThisParameter<NonNullable<Owner[Name]>>, Method>;

/** Stands around a method: `next` goes on to the other steps and then to the method itself. */
export type Step<Owner, Name extends keyof Owner> = (
  this: Owner,
  next: MethodOf<Owner, Name>,
  ...values: Parameters<MethodOf<Owner, Name>>
) => ReturnType<MethodOf<Owner, Name>>;

interface Entry {
  place: number;
  step: (this: unknown, next: Method, ...values: unknown[]) => unknown;
}

/** A method that is replaced once for all steps around it. */
class WrappedMethod {
  /** Never changed but replaced, since a step may end while the method runs. */
  entries: readonly Entry[] = [];
  readonly #former: PropertyDescriptor | undefined;
  readonly #replacement: Method;

  constructor(
    readonly owner: object,
    readonly name: PropertyKey,
  ) {
    this.#former = Object.getOwnPropertyDescriptor(owner, name);
    const wrapped = this;
    this.#replacement = function (this: unknown, ...values) {
      return wrapped.#run(this, wrapped.entries, 0, values);
    };
    Object.defineProperty(owner, name, {
      configurable: true,
      enumerable: this.#former?.enumerable ?? true,
      writable: true,
      value: this.#replacement,
    });
  }

  /** An inherited method is asked for at each call: its class may change it later. */
  get #own(): Method | undefined {
    return this.#former ? this.#former.value : Reflect.get(Object.getPrototypeOf(this.owner), this.name);
  }

  #run(object: unknown, entries: readonly Entry[], position: number, values: unknown[]): unknown {
    const entry = entries[position];
    if (!entry) return this.#own?.apply(object, values);
    const next = (...given: unknown[]) => this.#run(object, entries, position + 1, given);
    return entry.step.call(object, next, ...values);
  }

  /** Puts the method back as it was, unless somebody else has replaced it since. Tells whether it did. */
  restore(): boolean {
    if (Object.getOwnPropertyDescriptor(this.owner, this.name)?.value !== this.#replacement) return false;
    if (this.#former) Object.defineProperty(this.owner, this.name, this.#former);
    else Reflect.deleteProperty(this.owner, this.name);
    return true;
  }
}

const wrapped = new WeakMap<object, Map<PropertyKey, WrappedMethod>>();

/**
 * Puts a step around a method of an object or a class, and returns how to take it away again. Whoever comes first: steps run
 * from the highest place to the lowest. With the last one gone, the method is what it was.
 */
export function wrapMethod<Owner extends object, Name extends MethodName<Owner>>(
  owner: Owner,
  name: Name,
  step: Step<Owner, Name>,
  place = 0,
): () => void {
  const methods = wrapped.get(owner) ?? new Map<PropertyKey, WrappedMethod>();
  wrapped.set(owner, methods);
  const method = methods.get(name) ?? new WrappedMethod(owner, name);
  methods.set(name, method);
  const entry: Entry = { place, step: step as Entry["step"] };
  method.entries = [entry, ...method.entries].sort((one, other) => other.place - one.place);
  return () => {
    method.entries = method.entries.filter((other) => other !== entry);
    if (method.entries.length === 0 && method.restore()) methods.delete(name);
  };
}
