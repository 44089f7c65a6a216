import { takeOverPage } from "./page-rules.ts";
import { SharedFile } from "./shared-file.ts";
import type { PageOperations } from "./types.ts";
import {
  type Answer,
  BRIDGE_PATH,
  type Bytes,
  type Event,
  namedByContent,
  PLACE_SIZE,
  pack,
  SECRET_HEADER,
  unpack,
} from "./wire.ts";

/** Argument of the bridge script, filled in by the shell. */
declare const pqBridge: { secret: string; fixedTitle: string | null; values: Record<string, unknown> };

type Listener = (...args: unknown[]) => void;

const pending = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
const listeners = new Map<string, Set<Listener>>();
let lastId = 0;
let lastBytes = 0;

// Taken before any script of the page can replace them.
const browserFetch = window.fetch.bind(window);
const BrowserSocket = WebSocket;
const { send } = WebSocket.prototype;
const { addEventListener } = EventTarget.prototype;
const { apply } = Reflect;

// The web engine looks for members that these lack. Inherited ones may be the page's, and would be shown the secret.
const headers = { __proto__: null, [SECRET_HEADER]: pqBridge.secret } as unknown as HeadersInit;
const request = (name: string, more?: RequestInit) =>
  browserFetch(`${BRIDGE_PATH}/${name}`, { __proto__: null, headers, ...more } as RequestInit);
const greeting = JSON.stringify({ secret: pqBridge.secret });

/** In milliseconds. */
const BETWEEN_TRIES = 500;
/** Null while there is no connection. */
let socket: WebSocket | null = null;
/** Resolves when the present connection takes messages, or the next one does. */
let greeted = connect();
/** Messages leave in the order of their calls, however long the bytes of one take. */
let sending: Promise<unknown> = greeted;

/** The browser drops every connection when the computer goes to sleep, or when its part for the network fails. */
function connect(): Promise<void> {
  const mine = new BrowserSocket(`ws://${location.host}${BRIDGE_PATH}`);
  const on = (type: string, listener: (event: MessageEvent) => void) => apply(addEventListener, mine, [type, listener]);
  on("message", ({ data }) => receive(data));
  on("close", () => {
    socket = null;
    sending = greeted = new Promise((resolve) => setTimeout(() => connect().then(resolve), BETWEEN_TRIES));
    for (const { reject } of pending.values()) reject(new Error("The connection to the application was lost"));
    pending.clear();
  });
  return new Promise((resolve) =>
    on("open", () => {
      socket = mine;
      transmit(greeting);
      resolve();
    }),
  );
}

function transmit(text: string): void {
  apply(send, socket, [text]);
}

async function receive(data: string): Promise<void> {
  let loss: Error | undefined;
  const message = await unpack<Answer | Event>(data, async (name) => {
    try {
      return await readBytes(await request(name));
    } catch (cause) {
      loss = new Error("The file could not be read to its end", { cause });
      return new ArrayBuffer(0);
    }
  });
  if ("event" in message) {
    for (const listener of listeners.get(message.event) ?? []) listener(...message.args);
    return;
  }
  const call = pending.get(message.id);
  pending.delete(message.id);
  if (message.error) {
    const error = new Error(message.error.message);
    error.name = message.error.name;
    call?.reject(error);
  } else if (loss) call?.reject(loss);
  else call?.resolve(message.result);
}

/** The browser would collect large files first and then copy them in one go, while the page stands still. */
async function readBytes(response: Response): Promise<ArrayBuffer> {
  if (!response.ok) throw new Error(`The application answers with status ${response.status}`);
  const size = Number(response.headers.get("content-length"));
  if (!response.body || size < PLACE_SIZE) return response.arrayBuffer();
  const bytes = new Uint8Array(size);
  const reader = response.body.getReader();
  let at = 0;
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    bytes.set(part.value, at);
    at += part.value.length;
  }
  return bytes.buffer;
}

/** Calls an operation of the main process. */
export function call<Result>(operation: string, ...args: unknown[]): Promise<Result> {
  const id = ++lastId;
  const turn: Promise<unknown>[] = [sending];
  const text = pack({ id, operation, args }, (bytes) => {
    if (bytes.byteLength < LARGE) return namedByContent(bytes);
    const name = String(++lastBytes);
    turn.push(upload(name, bytes));
    return name;
  });
  const { sent, answer } = post<Result>(id, text, Promise.all(turn));
  sending = sent;
  return answer;
}

function post<Result>(id: number, text: string, turn: Promise<unknown>) {
  const answer = new Promise<Result>((resolve, reject) => {
    pending.set(id, { resolve: resolve as (value: unknown) => void, reject });
  });
  const sent = turn
    .then(() => {
      // Its connection may have been lost while its bytes were on their way.
      if (socket && pending.has(id)) transmit(text);
    })
    .catch((error) => {
      pending.get(id)?.reject(error);
      pending.delete(id);
    });
  return { sent, answer };
}

/** From this size on the shared file is faster than the message itself. */
const LARGE = 256 * 1024;
let sharedFile: Promise<SharedFile | null> | undefined;

/** Brings bytes to the main process, which keeps them under the name. */
async function upload(name: string, bytes: Bytes): Promise<void> {
  // The call that holds the bytes waits for these, so they must not wait for their turn behind it.
  const callAtOnce = (operation: string, ...args: unknown[]) => {
    const id = ++lastId;
    return post<void>(id, pack({ id, operation, args }, String), greeted).answer;
  };
  if (bytes.byteLength <= PLACE_SIZE) {
    sharedFile ??= SharedFile.open((file) => callAtOnce("shell.locateFile", file)).catch(() => null);
    const file = await sharedFile;
    if (await file?.lend(bytes, (at, size) => callAtOnce("shell.takeBytes", name, at, size))) return;
  }
  // Not as a blob: the browser keeps those until it runs out of room for them.
  await request(name, { method: "PUT", body: bytes as BufferSource });
}

export function onEvent(name: string, listener: Listener): () => void {
  let own = listeners.get(name);
  if (!own) listeners.set(name, (own = new Set()));
  own.add(listener);
  return () => own.delete(listener);
}

/** What the window gave its page from the start. */
export const values = pqBridge.values;

/** The operations that the pages of a kind of window may call, so that none can be forgotten. */
type Named<Kind extends keyof PageOperations> = Record<keyof PageOperations[Kind], true>;

/** Gives the page its `pqHost`: the named operations of the main process and the members of its own. */
export function expose<Kind extends keyof PageOperations>(kind: Kind, operations: Named<Kind>, members = {}): void {
  const names = Object.keys(operations);
  const remote = Object.fromEntries(names.map((name) => [name, (...args: unknown[]) => call(name, ...args)]));
  Object.defineProperty(window, "pqHost", { value: Object.freeze({ kind, onEvent, ...remote, ...members }) });
}

/** `pqHost` of a small page: its operations, and its texts in the host's language. */
export function exposeSmallPage<Kind extends keyof PageOperations>(kind: Kind, operations: Named<Kind>): void {
  const { locale, strings } = values;
  expose(kind, operations, { locale, getStrings: async () => strings });
  fitWindow();
}

/** Makes the window as high as its page. */
export function fitWindow(): void {
  document.addEventListener("DOMContentLoaded", () => {
    const observer = new ResizeObserver(() => {
      const height = Math.ceil(document.body.getBoundingClientRect().height);
      if (height !== innerHeight) call("shell.fit", height).catch(() => {});
    });
    observer.observe(document.body);
  });
}

/** The browser's own, for windows that the application lets a page open. */
export const openWindow = window.open.bind(window);

takeOverPage({ call, onEvent, fixedTitle: pqBridge.fixedTitle });
