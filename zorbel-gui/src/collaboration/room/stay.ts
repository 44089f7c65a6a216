import type { Emitter } from "#runtime/util/emitter.ts";
import type { ServiceEvents } from "../events.ts";
import type { CollaborationMessage, Member, MessageType, Payloads, RoomPrivacy } from "../messages.ts";
import type { Network } from "../network/endpoint.ts";

/** How far somebody is with getting into a room. "waiting" is for the host's decision. */
export type Phase = "out" | "connecting" | "waiting" | "in";

/** Where somebody is, from `connectToRoom` to the next `disconnect`. All that ends with it lives in it. */
export interface Stay {
  readonly roomId: string;
  readonly isHost: boolean;
  readonly isMember: boolean;
  readonly phase: Phase;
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
