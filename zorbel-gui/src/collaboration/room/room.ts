import type { Emitter } from "#runtime/util/emitter.ts";
import type { VirtualMachine } from "#runtime/vm.ts";
import type { PartKind } from "../edits/parts.ts";
import type { EditStream } from "../edits/stream.ts";
import type { ServiceEvents } from "../events.ts";
import type { Member, MessageType, Payloads } from "../messages.ts";
import type { Phase } from "./stay.ts";

/**
 * `from` is the peer on the other end of the connection, which on a client is always the host. One that throws, or gives
 * false, keeps the message from being passed on.
 */
export type Handler<Type extends MessageType> = (
  payload: Payloads[Type] & { sender: string },
  from: string,
) => unknown | Promise<unknown>;

/** The room as the features see it. Outside a room everything is empty and nothing is sent. */
export interface Room {
  /**
   * This window is a member: its host, or a client that was let in. A client stays one while it tries to get a lost
   * connection back.
   */
  readonly isMember: boolean;
  readonly isHost: boolean;
  /** Anything else than "in" on a member that has lost its connection. */
  readonly phase: Phase;
  /** Own peer id. */
  readonly id: string | null;
  readonly hostId: string | null;
  readonly username: string | null;
  /** All members, this one included, in the order in which they came. */
  readonly members: ReadonlyMap<string, Member>;
  /** Id of the project that is open here, see `EditMark`. Empty on a client that has not loaded one. */
  project: string;
  /** On the host: the clients that have the project, or whose copy has been taken. Nobody else is told of edits. */
  readonly withProject: Set<string>;
  /** Without a target, a client sends to the host and the host to every other member. */
  send<Type extends MessageType>(type: Type, payload: Payloads[Type], target?: string): void;
  /** One handler per type. What is to be passed on is passed on by the room, after the handler. */
  handle<Type extends MessageType>(type: Type, handler: Handler<Type>): void;
}

/** What every feature is installed with, once per window. Tests make several in one process. */
export interface Collaboration {
  vm: VirtualMachine;
  room: Room;
  edits: EditStream;
  events: Emitter<ServiceEvents>;
  /** Features add the parts of the project that they keep the same. */
  parts: PartKind[];
}
