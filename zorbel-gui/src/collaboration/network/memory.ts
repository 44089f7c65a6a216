import type { Connection, ConnectionListeners, Endpoint, EndpointListeners, Network } from "./endpoint.ts";
import { decode, encode } from "./wire.ts";

/** Peers of one process. Everything arrives by timers, so tests with false timers decide when. */
export class MemoryNetwork implements Network {
  readonly endpoints = new Map<string, MemoryEndpoint>();
  /** Nobody new can be reached. */
  isDown = false;
  /** How long a value is on its way, in milliseconds. Those of one connection keep their order. */
  delay: (from: string, to: string) => number = () => 0;

  open(id: string): Endpoint {
    const endpoint = new MemoryEndpoint(id, this);
    setTimeout(() => {
      if (endpoint.isDestroyed) return;
      if (this.isDown || this.endpoints.has(id)) {
        endpoint.tell("onError", new Error(this.isDown ? "Lost connection to server." : `ID "${id}" is taken`));
        return;
      }
      this.endpoints.set(id, endpoint);
      endpoint.tell("onOpen");
    });
    return endpoint;
  }

  /** Breaks all connections of a peer, as a failing network does: what is on its way is lost. */
  cut(id: string): void {
    for (const connection of [...(this.endpoints.get(id)?.connections ?? [])]) connection.break();
  }
}

class MemoryEndpoint implements Endpoint {
  isDestroyed = false;
  readonly connections = new Set<MemoryConnection>();
  readonly #listeners: EndpointListeners[] = [];

  constructor(
    readonly id: string,
    readonly network: MemoryNetwork,
  ) {}

  listen(listeners: EndpointListeners): void {
    this.#listeners.push(listeners);
  }

  tell(event: "onOpen"): void;
  tell(event: "onConnection", connection: Connection): void;
  tell(event: "onError", error: Error): void;
  tell(event: keyof EndpointListeners, value?: any): void {
    for (const listeners of this.#listeners) listeners[event]?.(value);
  }

  connect(peer: string): Connection {
    const here = new MemoryConnection(this, peer);
    setTimeout(
      () => {
        if (here.isClosed) return;
        const other = this.network.isDown ? undefined : this.network.endpoints.get(peer);
        if (!other) {
          this.tell("onError", new Error(`Could not connect to peer ${peer}`));
          return;
        }
        const there = new MemoryConnection(other, this.id);
        here.other = there;
        there.other = here;
        other.tell("onConnection", there);
        there.opened();
        here.opened();
      },
      this.network.delay(this.id, peer),
    );
    return here;
  }

  destroy(): void {
    this.isDestroyed = true;
    if (this.network.endpoints.get(this.id) === this) this.network.endpoints.delete(this.id);
    for (const connection of [...this.connections]) connection.close();
  }
}

class MemoryConnection implements Connection {
  isOpen = false;
  isClosed = false;
  other: MemoryConnection | null = null;
  readonly #listeners: ConnectionListeners[] = [];
  /** What has been sent from here and has not arrived. */
  #underWay: (() => void)[] = [];

  constructor(
    readonly endpoint: MemoryEndpoint,
    readonly peer: string,
  ) {
    endpoint.connections.add(this);
  }

  listen(listeners: ConnectionListeners): void {
    this.#listeners.push(listeners);
  }

  opened(): void {
    if (this.isClosed) return;
    this.isOpen = true;
    for (const listeners of this.#listeners) listeners.onOpen?.();
  }

  send(value: object): void {
    if (!this.isOpen) throw new Error("Connection is not open.");
    const message = encode(value);
    this.#bring(() => this.other!.#receive(decode(message)));
  }

  close(): void {
    if (this.isClosed) return;
    if (this.other) this.#bring(() => this.other!.end());
    this.end();
  }

  break(): void {
    this.#underWay = [];
    if (this.other) this.other.#underWay = [];
    this.end();
    this.other?.end();
  }

  end(): void {
    if (this.isClosed) return;
    this.isClosed = true;
    this.isOpen = false;
    this.endpoint.connections.delete(this);
    for (const listeners of this.#listeners) listeners.onClose?.();
  }

  /** Each timer brings what is first in the row, whatever it was started for: nothing overtakes. */
  #bring(arrive: () => void): void {
    this.#underWay.push(arrive);
    setTimeout(() => this.#underWay.shift()?.(), this.endpoint.network.delay(this.endpoint.id, this.peer));
  }

  #receive(value: unknown): void {
    if (this.isClosed) return;
    for (const listeners of this.#listeners) listeners.onData?.(value);
  }
}
