import { type DataConnection, Peer, type PeerError } from "peerjs";
import { guiLog } from "../../lib/log.ts";
import type { Connection, ConnectionListeners, Endpoint, EndpointListeners, Network } from "./endpoint.ts";
import { decode, encode, Frames, framesOf } from "./wire.ts";

/** Longest wait for the server, in milliseconds. */
const PATIENCE = 15_000;
/** Between two tries to get back to a server that was lost. */
const PAUSE = 3000;
/** A side that says goodbye waits so long for the other to close. */
const FAREWELL = 2000;
/** Both sides of a connection give a sign so often; after so many without one from the other it is lost. */
const PULSE = 3000;
const MOST_SILENT_PULSES = 6;
/** When the browser finds no path either. A slow line still has one, however long a large message takes. */
const MOST_WITHOUT_PATH = 3;

/** Windows find each other by a signalling server, and then talk without it. */
export class PeerNetwork implements Network {
  /** `server` is an address like "wss://host:port/path?key=KEY". */
  constructor(
    readonly server: string | null,
    readonly relays: RTCIceServer[],
  ) {}

  open(id: string): Endpoint {
    if (this.server === null) throw new Error("No collaboration server is set up.");
    const { hostname, pathname, port, protocol, searchParams } = new URL(this.server);
    const isSecure = protocol === "wss:" || protocol === "https:";
    const key = searchParams.get("key");
    return new PeerEndpoint(
      new Peer(id, {
        host: hostname,
        port: Number(port) || (isSecure ? 443 : 80),
        path: pathname,
        secure: isSecure,
        ...(key === null ? {} : { key }),
        // Without this the library asks servers of its own. Paths are not looked for in advance (`iceCandidatePoolSize`):
        // then one in ten connections finds none.
        config: { iceServers: this.relays, iceTransportPolicy: "all" },
      }),
      id,
    );
  }
}

/** Troubles with the server that leave all connections as they are. */
const passing = ["network", "disconnected", "server-error", "socket-error", "socket-closed"];

class PeerEndpoint implements Endpoint {
  readonly #listeners: EndpointListeners[] = [];
  readonly #connections = new Set<PeerConnection>();
  #isFound = false;
  #timer: ReturnType<typeof setTimeout>;

  constructor(
    readonly peer: Peer,
    readonly id: string,
  ) {
    this.#timer = setTimeout(() => this.#fail(new Error("The server did not answer.")), PATIENCE);
    peer.on("open", () => {
      if (this.#isFound) return;
      this.#isFound = true;
      clearTimeout(this.#timer);
      for (const listeners of this.#listeners) listeners.onOpen?.();
    });
    peer.on("connection", (connection) => {
      const added = this.#add(connection);
      for (const listeners of this.#listeners) listeners.onConnection?.(added);
    });
    peer.on("error", (error: PeerError<string>) => {
      if (!this.#isFound || !passing.includes(error.type)) this.#fail(error);
    });
    // Others must go on finding a host whose server was away for a while.
    peer.on("disconnected", () => {
      if (!this.#isFound) return;
      clearTimeout(this.#timer);
      this.#timer = setTimeout(() => {
        if (!peer.destroyed && peer.disconnected) peer.reconnect();
      }, PAUSE);
    });
  }

  isDestroyed = false;

  listen(listeners: EndpointListeners): void {
    this.#listeners.push(listeners);
  }

  connect(peer: string, metadata: { username: string; roomId: string }): Connection {
    return this.#add(
      this.peer.connect(peer, { label: "collaboration", metadata, reliable: true, serialization: "raw" }),
    );
  }

  destroy(): void {
    if (this.isDestroyed) return;
    this.isDestroyed = true;
    this.#isFound = false;
    clearTimeout(this.#timer);
    for (const connection of this.#connections) connection.close();
    // Others may have the id at once, while the last words are still on their way.
    this.peer.disconnect();
    setTimeout(() => this.peer.destroy(), FAREWELL);
  }

  #add(connection: DataConnection): PeerConnection {
    const added = new PeerConnection(connection);
    this.#connections.add(added);
    added.listen({ onClose: () => this.#connections.delete(added) });
    return added;
  }

  #fail(error: Error): void {
    for (const listeners of this.#listeners) listeners.onError?.(error);
  }
}

const GOODBYE = new Uint8Array([2]);
const SIGN_OF_LIFE = new Uint8Array([3]);

/** A host sends one message to many. */
const written = new WeakMap<object, Uint8Array[]>();

class PeerConnection implements Connection {
  readonly #listeners: ConnectionListeners[] = [];
  readonly #frames = new Frames();
  /** Nothing is sent or heard any more. */
  #isOver = false;
  #silentPulses = 0;
  #hasPath = true;
  #pulse: ReturnType<typeof setInterval> | undefined;

  constructor(readonly connection: DataConnection) {
    connection.on("open", () => {
      this.#pulse = setInterval(() => this.#beat(), PULSE);
      for (const listeners of this.#listeners) listeners.onOpen?.();
    });
    connection.on("data", (data) => this.#receive(data));
    connection.on("close", () => this.#end());
    connection.on("error", (error) => {
      if (this.#isOver) return;
      for (const listeners of this.#listeners) listeners.onError?.(error);
    });
    connection.on("iceStateChanged", (state) => {
      const isLost = state === "failed" || state === "disconnected";
      if (!isLost && state !== "connected" && state !== "completed") return;
      this.#hasPath = !isLost;
      for (const listeners of this.#listeners) listeners.onTrouble?.(isLost);
    });
  }

  get peer(): string {
    return this.connection.peer;
  }

  get isOpen(): boolean {
    return this.connection.open && !this.#isOver;
  }

  listen(listeners: ConnectionListeners): void {
    this.#listeners.push(listeners);
  }

  send(value: object): void {
    let frames = written.get(value);
    if (!frames) written.set(value, (frames = [...framesOf(encode(value))]));
    for (const frame of frames) void this.connection.send(frame);
  }

  close(): void {
    if (this.#isOver) return;
    const { connection } = this;
    if (connection.open) {
      // Closing at once would lose what is still on its way.
      void connection.send(GOODBYE);
      setTimeout(() => connection.close(), FAREWELL);
    } else {
      connection.close();
    }
    this.#end();
  }

  /**
   * Windows that crash or lose their network say nothing, and the browser may take minutes to notice. Pulses are counted
   * and not seconds: one that was busy for long has to hear what came meanwhile first.
   */
  #beat(): void {
    if (++this.#silentPulses > (this.#hasPath ? MOST_SILENT_PULSES : MOST_WITHOUT_PATH)) this.connection.close();
    else void this.connection.send(SIGN_OF_LIFE);
  }

  #end(): void {
    if (this.#isOver) return;
    this.#isOver = true;
    clearInterval(this.#pulse);
    for (const listeners of this.#listeners) listeners.onClose?.();
  }

  #receive(data: unknown): void {
    if (this.#isOver) return;
    try {
      if (!(data instanceof ArrayBuffer)) throw new Error("Not a frame");
      const frame = new Uint8Array(data);
      this.#silentPulses = 0;
      if (frame[0] === SIGN_OF_LIFE[0]) return;
      if (frame[0] === GOODBYE[0]) {
        this.connection.close();
        return;
      }
      const message = this.#frames.add(frame);
      if (!message) return;
      const value = decode(message);
      for (const listeners of this.#listeners) listeners.onData?.(value);
    } catch (error) {
      guiLog.warn("closed a connection of the room that sent what could not be read", error);
      this.close();
    }
  }
}
