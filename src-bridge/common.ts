import { takeOverPage } from "./page-rules.ts";
import { type Answer, type Event, pack, Unpacker } from "./wire.ts";

/** Argument of the bridge script, filled in by the shell. */
declare const pqBridge: { secret: string; fixedTitle: string | null; values: Record<string, unknown> };

type Listener = (...args: unknown[]) => void;

const pending = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
const listeners = new Map<string, Set<Listener>>();
let lastId = 0;

const socket = new WebSocket(`ws://${location.host}/.bridge`);
socket.binaryType = "arraybuffer";
// Taken before any script of the page can replace it.
const transmit = socket.send.bind(socket);
const opened = new Promise<void>((resolve) => socket.addEventListener("open", () => resolve()));
opened.then(() => send({ secret: pqBridge.secret }));

const unpacker = new Unpacker<Answer | Event>();
socket.addEventListener("message", ({ data }) => {
  const message = unpacker.take(data);
  if (!message) return;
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
  } else call?.resolve(message.result);
});
socket.addEventListener("close", () => {
  for (const { reject } of pending.values()) reject(new Error("The application has ended"));
  pending.clear();
});

function send(message: object): void {
  for (const frame of pack(message)) transmit(frame as ArrayBuffer);
}

/** Calls an operation of the main process. */
export async function call<Result>(operation: string, ...args: unknown[]): Promise<Result> {
  await opened;
  if (socket.readyState !== WebSocket.OPEN) throw new Error("The application has ended");
  return new Promise((resolve, reject) => {
    const id = ++lastId;
    pending.set(id, { resolve: resolve as (value: unknown) => void, reject });
    send({ id, operation, args });
  });
}

export function onEvent(name: string, listener: Listener): () => void {
  let own = listeners.get(name);
  if (!own) listeners.set(name, (own = new Set()));
  own.add(listener);
  return () => own.delete(listener);
}

/** What the window gave its page from the start. */
export const values = pqBridge.values;

/** Gives the page its `pqHost`: the named operations of the main process and the members of its own. */
export function expose(kind: string, operations: string[], members: object = {}): void {
  const remote = Object.fromEntries(operations.map((name) => [name, (...args: unknown[]) => call(name, ...args)]));
  Object.defineProperty(window, "pqHost", { value: Object.freeze({ kind, onEvent, ...remote, ...members }) });
}

/** `pqHost` of a small page: its operations, and its texts in the host's language. */
export function exposeSmallPage(kind: string, operations: string[] = []): void {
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

takeOverPage({ call, onEvent, fixedTitle: pqBridge.fixedTitle });
