/** Requests and answers between an extension's sandbox and the page. Bundled into both. */

type Message =
  | { kind: "request"; id: number; method: string; args: unknown[] }
  | { kind: "answer"; id: number; value?: unknown; error?: string };

type Methods = Readonly<Record<string, (...args: never[]) => unknown>>;

/**
 * Both sides hold one, and each counts its own ids. Request 1 from the page and request 1 from the
 * sandbox do not mix, because an answer is looked up only among the receiver's own requests.
 */
export class Channel {
  readonly #send: (message: Message) => void;
  readonly #methods: Methods;
  readonly #waiting = new Map<number, { resolve: (value: unknown) => void; reject: (error: Error) => void }>();
  #lastId = 0;

  constructor(send: (message: Message) => void, methods: Methods) {
    this.#send = send;
    this.#methods = methods;
  }

  request(method: string, ...args: unknown[]): Promise<unknown> {
    return new Promise((resolve, reject) => {
      const id = ++this.#lastId;
      this.#waiting.set(id, { resolve, reject });
      this.#send({ kind: "request", id, method, args });
    });
  }

  /** Whether somebody waits for this answer. */
  isAwaited(message: Message): boolean {
    return message?.kind === "answer" && this.#waiting.has(message.id);
  }

  /** To be called with everything that arrives from the other side. */
  async receive(message: Message): Promise<void> {
    // Drops null and other kinds, such as the sandbox's "ready".
    if (message?.kind !== "answer" && message?.kind !== "request") return;
    if (message.kind === "answer") {
      const waiting = this.#waiting.get(message.id);
      // Taken out at once, so a second answer with the same id finds nobody waiting and is
      // ignored.
      this.#waiting.delete(message.id);
      if (message.error === undefined) waiting?.resolve(message.value);
      else waiting?.reject(new Error(message.error));
      return;
    }
    const { id, method, args } = message;
    try {
      // Own names only: "toString" is refused, although the object inherits it.
      if (!Object.hasOwn(this.#methods, method)) throw new Error(`There is no method ${method}.`);
      // A result that cannot be cloned makes the send itself throw. The catch below then answers
      // with the error's text, so the asker is not left waiting.
      this.#send({ kind: "answer", id, value: await this.#methods[method]!(...(args as never[])) });
    } catch (error) {
      this.#send({ kind: "answer", id, error: String((error as Error)?.message ?? error) });
    }
  }

  /** The other side is gone. */
  close(reason: string): void {
    // Without this, requests to a terminated sandbox would stay pending forever.
    for (const { reject } of this.#waiting.values()) reject(new Error(reason));
    this.#waiting.clear();
  }
}

export type ChannelMessage = Message;
