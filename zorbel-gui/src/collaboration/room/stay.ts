import type { Emitter } from "#runtime/util/emitter.ts";
import type { ServiceEvents } from "../events.ts";
import type { CollaborationMessage, Member, MessageType, Payloads, RoomPrivacy } from "../messages.ts";
import type { Network } from "../network/endpoint.ts";

/** Where somebody is, from `connectToRoom` to the next `disconnect`. All that ends with it lives in it. */
export interface Stay {
  readonly roomId: string;
  readonly isHost: boolean;
  readonly isMember: boolean;
  /** A client that lost its host stays a member while it tries to come back, but nothing gets through. */
  readonly isConnectedToHost: boolean;
  readonly id: string | null;
  readonly hostId: string;
  readonly members: Map<string, Member>;
  username: string;
  privacy: RoomPrivacy;
  /** See `Room`. */
  project: number;
  readonly withProject: Set<string>;
  /** Settles once, with the own peer id as soon as others can find it. */
  open(): Promise<string>;
  send<Type extends MessageType>(type: Type, payload: Payloads[Type], target?: string): void;
  end(): void;
}

/** What a stay needs of the window that it belongs to. */
export interface Surroundings {
  network: Network;
  events: Emitter<ServiceEvents>;
  /** Hands a message to its feature. What comes of it says whether the message was taken. */
  handle(message: CollaborationMessage, from: string): Promise<boolean> | boolean;
  /** Ends the stay, as the user's own leaving does. */
  leave(): void;
}
