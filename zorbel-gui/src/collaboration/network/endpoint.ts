/** One wire between two peers. Values arrive whole, once and in order. */
export interface Connection {
  /** Id of the other side. */
  readonly peer: string;
  readonly isOpen: boolean;
  send(value: object): void;
  /** What was sent before still arrives. Both sides hear `onClose`. */
  close(): void;
  /** Adds listeners; a missing one is not called. `onTrouble` tells of a path that is being lost or found again. */
  listen(listeners: {
    onOpen?(): void;
    onData?(value: unknown): void;
    onClose?(): void;
    onError?(error: Error): void;
    onTrouble?(isLost: boolean): void;
  }): void;
}

/** This window as others find it. */
export interface Endpoint {
  readonly id: string;
  readonly isDestroyed: boolean;
  connect(peer: string, metadata: { username: string; roomId: string }): Connection;
  /** Closes all its connections. */
  destroy(): void;
  listen(listeners: {
    /** Others can find it from now on. Before that, an error means that it never opens. */
    onOpen?(): void;
    onConnection?(connection: Connection): void;
    /** Also when nobody holds the id that was connected to. */
    onError?(error: Error): void;
  }): void;
}

/** Where endpoints meet: a signalling server, or the memory of one process. */
export interface Network {
  open(id: string): Endpoint;
}

export type ConnectionListeners = Parameters<Connection["listen"]>[0];
export type EndpointListeners = Parameters<Endpoint["listen"]>[0];
