/*
 * Speaks the DevTools protocol with the browser: numbered commands go out, results and events come
 * back over the same connection. A `Session` passes its commands with its id to the shared
 * `DevTools`, which keeps each promise under the command's number. Incoming bytes are cut into
 * messages; one with a number settles its promise, one without goes to the listeners of its
 * session. When the output closes or either pipe fails, whatever is pending is rejected, and so
 * are later requests.
 */
import type { Readable, Writable } from "node:stream";
import type { ProtocolMapping } from "devtools-protocol/types/protocol-mapping.js";

type Commands = ProtocolMapping.Commands;
type Events = ProtocolMapping.Events;
type Listener = (...params: unknown[]) => void;

/** The DevTools connection to the browser over a pair of pipes; messages end with a zero byte. */
export class DevTools {
  private lastId = 0;
  private readonly pending = new Map<
    number,
    { resolve(value: unknown): void; reject(error: Error): void; method: string }
  >();
  private readonly sessions = new Map<string, Session>();
  private rest: Buffer[] = [];
  private isClosed = false;
  readonly browser = new Session(this, "");

  constructor(
    private readonly input: Writable,
    output: Readable,
  ) {
    output.on("data", (chunk: Buffer) => this.receive(chunk));
    output.on("close", () => this.close());
    // The browser may end while a message is on its way.
    input.on("error", () => this.close());
    output.on("error", () => this.close());
  }

  /**
   * Gives the same object for an id until that session is detached. Events for an id that nobody
   * has asked for here are dropped, so ask before they are needed.
   */
  session(id: string): Session {
    let session = this.sessions.get(id);
    if (!session) this.sessions.set(id, (session = new Session(this, id)));
    return session;
  }

  request(sessionId: string, method: string, params: unknown): Promise<unknown> {
    if (this.isClosed) return Promise.reject(new Error(`${method}: the browser has ended`));
    const id = ++this.lastId;
    return new Promise((resolve, reject) => {
      this.pending.set(id, { resolve, reject, method });
      this.input.write(`${JSON.stringify({ id, method, params, sessionId: sessionId || undefined })}\0`);
    });
  }

  /**
   * A chunk can end anywhere: of `}\0{"id"`, the first part completes a message, and `{"id"` waits
   * in `rest` for the next chunk.
   */
  private receive(chunk: Buffer): void {
    let start = 0;
    for (let end = chunk.indexOf(0); end !== -1; end = chunk.indexOf(0, start)) {
      this.rest.push(chunk.subarray(start, end));
      // Joined as bytes before decoding, so that a character split between two chunks stays whole.
      const text = Buffer.concat(this.rest).toString();
      this.rest = [];
      start = end + 1;
      this.dispatch(JSON.parse(text));
    }
    if (start < chunk.length) this.rest.push(chunk.subarray(start));
  }

  private dispatch(message: {
    id?: number;
    method: string;
    params: unknown;
    sessionId?: string;
    result?: unknown;
    error?: { message: string };
  }): void {
    if (message.id !== undefined) {
      const call = this.pending.get(message.id);
      this.pending.delete(message.id);
      if (message.error) call?.reject(new Error(`${call.method}: ${message.error.message}`));
      else call?.resolve(message.result);
      return;
    }
    // The parameters name the session that ended; the message's own `sessionId` says which session
    // hears of it.
    if (message.method === "Target.detachedFromTarget") {
      this.sessions.delete((message.params as { sessionId: string }).sessionId);
    }
    const session = message.sessionId ? this.sessions.get(message.sessionId) : this.browser;
    session?.emit(message.method, message.params);
  }

  private close(): void {
    // One end of the browser can raise several of the pipe events.
    if (this.isClosed) return;
    this.isClosed = true;
    for (const { reject, method } of this.pending.values()) reject(new Error(`${method}: the browser has ended`));
    this.pending.clear();
  }
}

/** Commands to and events of one page, or of the browser itself. */
export class Session {
  private readonly listeners = new Map<string, Set<Listener>>();

  constructor(
    private readonly devTools: DevTools,
    readonly id: string,
  ) {}

  send<M extends keyof Commands>(method: M, ...params: Commands[M]["paramsType"]): Promise<Commands[M]["returnType"]> {
    return this.devTools.request(this.id, method, params[0] ?? {}) as Promise<Commands[M]["returnType"]>;
  }

  on<E extends keyof Events>(event: E, listener: (...params: Events[E]) => void): () => void {
    let listeners = this.listeners.get(event);
    if (!listeners) this.listeners.set(event, (listeners = new Set()));
    listeners.add(listener as Listener);
    return () => listeners.delete(listener as Listener);
  }

  emit(event: string, params: unknown): void {
    // Goes through a copy: a listener added meanwhile first hears the next event, and one removed
    // meanwhile still hears this one.
    for (const listener of [...(this.listeners.get(event) ?? [])]) listener(params);
  }
}
