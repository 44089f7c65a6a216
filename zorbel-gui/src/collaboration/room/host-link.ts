import { guiLog } from "../../lib/log.ts";
import type { Connection, Endpoint, Network } from "../network/endpoint.ts";

const LONGEST_TRY = 15_000;
/** A path that is lost this often counts as broken, unless it is found again soon. */
const PATIENCE_WITH_PATHS = 3;

interface LinkListeners {
  /** Others can find this window now. */
  onFound(): void;
  onOpen(): void;
  onData(value: unknown): void;
  /** The host was not reached. Comes at most once, and nothing comes after it. `isFinal`: another try would end like this. */
  onFailure(error: Error, isFinal: boolean): void;
  /** An open connection has ended. Nothing comes after it. */
  onLost(): void;
}

/** One try to reach the host and, if it succeeds, the connection. */
export class HostLink {
  readonly #endpoint: Endpoint;
  readonly #listeners: LinkListeners;
  readonly #room: string;
  #connection: Connection | null = null;
  isFound = false;
  #isOver = false;
  #tryTimer: ReturnType<typeof setTimeout> | undefined;
  #pathTimer: ReturnType<typeof setTimeout> | undefined;
  #lostPaths = 0;

  constructor(
    network: Network,
    id: string,
    host: { id: string; metadata: { username: string; roomId: string } },
    listeners: LinkListeners,
  ) {
    this.#listeners = listeners;
    this.#room = host.metadata.roomId;
    this.#endpoint = network.open(id);
    this.#endpoint.listen({
      onOpen: () => {
        if (this.#isOver) return;
        this.isFound = true;
        listeners.onFound();
        // `onFound` may have ended it.
        if (!this.#isOver) this.#connect(host.id, host.metadata);
      },
      // Clients talk only to their host.
      onConnection: (connection) => connection.close(),
      onError: (error) => {
        if (!this.#connection) this.#fail(error);
        else if (!this.#connection.isOpen) this.#fail(this.#unreachable());
      },
    });
  }

  get isOpen(): boolean {
    return this.#connection?.isOpen ?? false;
  }

  send(value: object): void {
    this.#connection?.send(value);
  }

  end(): void {
    this.#isOver = true;
    clearTimeout(this.#tryTimer);
    clearTimeout(this.#pathTimer);
    this.#connection?.close();
    this.#endpoint.destroy();
  }

  #connect(hostId: string, metadata: { username: string; roomId: string }): void {
    let connection: Connection;
    try {
      connection = this.#endpoint.connect(hostId, metadata);
    } catch (error) {
      guiLog.error("The connection to a room could not be opened", error);
      const failure = new Error(`Failed to connect to room "${this.#room}". Please check the room name.`);
      // Whoever waits for `onFound` hears that first.
      this.#tryTimer = setTimeout(() => this.#fail(failure, true));
      return;
    }
    this.#connection = connection;
    this.#tryTimer = setTimeout(() => {
      this.#fail(new Error(`Connection to room "${this.#room}" timed out. Host may not be available.`));
    }, LONGEST_TRY);
    const handleEnd = () => {
      if (this.#isOver) return;
      if (this.#isReached) {
        this.end();
        this.#listeners.onLost();
      } else {
        this.#fail(this.#unreachable());
      }
    };
    connection.listen({
      onOpen: () => {
        if (this.#isOver) return;
        this.#isReached = true;
        clearTimeout(this.#tryTimer);
        clearTimeout(this.#pathTimer);
        this.#listeners.onOpen();
      },
      onData: (value) => {
        if (!this.#isOver) this.#listeners.onData(value);
      },
      onClose: handleEnd,
      onError: handleEnd,
      onTrouble: (isLost) => this.#watchPath(isLost),
    });
  }

  #isReached = false;

  #watchPath(isLost: boolean): void {
    if (this.#isReached || this.#isOver) return;
    clearTimeout(this.#pathTimer);
    this.#lostPaths = isLost ? this.#lostPaths + 1 : 0;
    if (this.#lostPaths < PATIENCE_WITH_PATHS) return;
    const failures = this.#lostPaths;
    this.#pathTimer = setTimeout(
      () => {
        this.#fail(new Error(`ICE connection failed after ${failures} attempts. This may be a network issue.`));
      },
      Math.min(2000 * 2 ** (failures - PATIENCE_WITH_PATHS), 16_000),
    );
  }

  #unreachable(): Error {
    return new Error(`Could not connect to host. Room "${this.#room}" may not exist or host may be offline.`);
  }

  #fail(error: Error, isFinal = false): void {
    if (this.#isOver || this.#isReached) return;
    this.end();
    this.#listeners.onFailure(error, isFinal);
  }
}
