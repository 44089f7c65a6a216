import type { Emitter } from "#runtime/util/emitter.ts";
import type { ServiceEvents } from "../events.ts";
import type { CollaborationMessage, Member, MessageType, Payloads, RoomPrivacy } from "../messages.ts";
import type { Network } from "../network/endpoint.ts";
import { generatePeerId } from "./peer-ids.ts";

/** How far somebody is with getting into a room. "waiting" is for the host's decision. */
export type Phase = "out" | "connecting" | "waiting" | "in";

/** What a stay needs of the window that it belongs to. */
export interface Surroundings {
  network: Network;
  events: Emitter<ServiceEvents>;
  /** Hands a message to its feature. What comes of it says whether the message was taken. */
  handle(message: CollaborationMessage, from: string): Promise<boolean> | boolean;
  /** Ends the stay, as the user's own leaving does. `hasFailed`: the room itself has gone. */
  leave(hasFailed?: boolean): void;
}

/** Where somebody is, from `connectToRoom` to the next `disconnect`. All that ends with it lives in it. */
export abstract class Stay {
  abstract readonly isHost: boolean;
  abstract readonly phase: Phase;
  /** Others can find this window. A client that looks for its lost host begins anew with this. */
  abstract readonly isFound: boolean;
  abstract readonly id: string | null;
  readonly hostId: string;
  isMember = false;
  readonly members = new Map<string, Member>();
  /** See `Room`. */
  abstract project: string;
  readonly withProject = new Set<string>();

  constructor(
    readonly roomId: string,
    public username: string,
    public privacy: RoomPrivacy,
    protected readonly around: Surroundings,
  ) {
    this.hostId = generatePeerId(roomId, true);
  }

  /** Settles once, with the own peer id as soon as others can find it. */
  abstract open(): Promise<string>;
  abstract changeUsername(username: string): void;
  /** What a connection has delivered. */
  abstract receive(value: unknown, from: string): void;
  abstract send<Type extends MessageType>(type: Type, payload: Payloads[Type], target?: string): void;
  abstract end(): void;
}
