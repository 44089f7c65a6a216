import { Emitter } from "#runtime/util/emitter.ts";
import { isPromise } from "#runtime/util/is-promise.ts";
import { guiLog } from "../../lib/log.ts";
import type { ServiceEvents } from "../events.ts";
import { checkFields } from "../fields.ts";
import type { CollaborationMessage, Edit, Member, MessageType, Payloads, RoomPrivacy } from "../messages.ts";
import type { Network } from "../network/endpoint.ts";
import { ClientStay } from "./client-stay.ts";
import { isPrivacy } from "./envelope.ts";
import { HostStay, type JoinRequest } from "./host-stay.ts";
import type { Handler, Room } from "./room.ts";
import type { Phase, Surroundings } from "./stay.ts";

/** "SYNCING" while a project is being sent or received. */
export type CollaborationServiceState = "IDLE" | "CONNECTING" | "CONNECTED" | "SYNCING" | "ERROR";

/** Servers need a moment to forget a peer that has gone. */
const PAUSE_BETWEEN_ROOMS = 100;
const nobody: ReadonlyMap<string, Member> = new Map();

/** The user has left before the room was reached. */
export class CancelledError extends Error {
  constructor() {
    super("The connection was cancelled");
  }
}

/** The room that this window is in, or none. What the user can do with it, and what features see of it. */
export class LiveRoom extends Emitter<ServiceEvents> implements Room {
  readonly #network: Network;
  readonly #handlers = new Map<MessageType, Handler<MessageType>>();
  #stay: HostStay | ClientStay | null = null;
  /** Ends the promise of a `connectToRoom` that others can't wait for any more. */
  #giveUp: ((error: Error) => void) | null = null;
  #hasFailed = false;
  #isSyncing = false;

  constructor(network: Network) {
    super();
    this.#network = network;
    this.on("sync-lock", ({ locked }) => {
      this.#isSyncing = locked;
    });
  }

  /** Gives the own peer id as soon as others can find this window. How joining a room ends is told by events. */
  async connectToRoom(
    roomId: string,
    username: string,
    isHost = false,
    privacy: RoomPrivacy = "public",
  ): Promise<string> {
    if (!roomId) throw new Error("roomId is required to connect to a room");
    if (this.#giveUp) throw new Error("Already connecting to a room");
    let giveUp: (error: Error) => void;
    const givenUp = new Promise<never>((_resolve, reject) => {
      this.#giveUp = giveUp = reject;
    });
    // After a `disconnect`, another call may have followed.
    const isCurrent = () => this.#giveUp === giveUp;
    try {
      return await Promise.race([this.#enter(roomId, username, isHost, privacy), givenUp]);
    } catch (error) {
      if (isCurrent()) {
        this.disconnect();
        this.#hasFailed = true;
      }
      throw error;
    } finally {
      if (isCurrent()) this.#giveUp = null;
    }
  }

  async #enter(roomId: string, username: string, isHost: boolean, privacy: RoomPrivacy): Promise<string> {
    if (this.#stay) {
      const ownTurn = this.#giveUp;
      this.#end();
      await new Promise((resolve) => setTimeout(resolve, PAUSE_BETWEEN_ROOMS));
      if (this.#giveUp !== ownTurn) throw new CancelledError();
    }
    this.#hasFailed = false;
    const name = username || `User${Math.floor(Math.random() * 1000)}`;
    const surroundings: Surroundings = {
      network: this.#network,
      events: this,
      handle: (message, from) => this.#handle(message, from),
      leave: (hasFailed = false) => {
        this.disconnect();
        this.#hasFailed = hasFailed;
      },
    };
    this.#stay = new (isHost ? HostStay : ClientStay)(roomId, name, privacy, surroundings);
    return this.#stay.open();
  }

  /** Leaves the room, or ends the attempt to get into one. */
  disconnect(): void {
    const giveUp = this.#giveUp;
    this.#giveUp = null;
    giveUp?.(new CancelledError());
    this.#end();
  }

  #end(): void {
    const stay = this.#stay;
    if (!stay) return;
    this.#stay = null;
    stay.end();
    this.#isSyncing = false;
    this.emit("disconnected");
  }

  /** One member's broken message harms nobody. */
  #handle(message: CollaborationMessage, from: string): boolean | Promise<boolean> {
    const handleFailure = (error: unknown) => {
      guiLog.warn(`a message of the room (${message.type}) could not be used`, error);
      return false;
    };
    try {
      checkFields(message);
      const handler = this.#handlers.get(message.type);
      const taken = handler?.(message.payload as Payloads[MessageType] & { sender: string }, from);
      return isPromise(taken)
        ? Promise.resolve(taken).then((result) => result !== false, handleFailure)
        : taken !== false;
    } catch (error) {
      return handleFailure(error);
    }
  }

  // ---- what features need ----

  get isMember(): boolean {
    return this.#stay?.isMember ?? false;
  }
  get isHost(): boolean {
    return this.#stay?.isHost ?? false;
  }
  get id(): string | null {
    return this.#stay?.id ?? null;
  }
  get hostId(): string | null {
    return this.#stay?.hostId ?? null;
  }
  get roomId(): string | null {
    return this.#stay?.roomId ?? null;
  }
  get username(): string | null {
    return this.#stay?.username ?? null;
  }
  get members(): ReadonlyMap<string, Member> {
    return this.#stay?.members ?? nobody;
  }
  get project(): string {
    return this.#stay?.project ?? "";
  }
  set project(project: string) {
    if (this.#stay) this.#stay.project = project;
  }
  get withProject(): Set<string> {
    return this.#stay?.withProject ?? new Set();
  }

  send<Type extends MessageType>(type: Type, payload: Payloads[Type], target?: string): void {
    this.#stay?.send(type, payload, target);
  }

  protected receive(value: unknown, from: string): void {
    this.#stay?.receive(value, from);
  }

  /** On the host: tells everybody else who has the project of an edit. */
  passOn({ type, payload }: Edit): void {
    this.#host?.sendToOthers(type, payload, payload.eventOrigin);
  }

  handle<Type extends MessageType>(type: Type, handler: Handler<Type>): void {
    this.#handlers.set(type, handler as Handler<MessageType>);
  }

  // ---- what the window needs ----

  /** Others can't find this window yet. */
  get #isConnecting(): boolean {
    return this.#stay ? !this.#stay.isFound : this.#giveUp !== null;
  }

  getState(): CollaborationServiceState {
    if (this.#isConnecting) return "CONNECTING";
    if (!this.#stay) return this.#hasFailed ? "ERROR" : "IDLE";
    return this.#isSyncing ? "SYNCING" : "CONNECTED";
  }

  get phase(): Phase {
    if (this.#isConnecting) return "connecting";
    return this.#stay?.phase ?? "out";
  }

  isConnectedToHostPeer(): boolean {
    return this.phase === "in" || this.phase === "waiting";
  }

  getConnectedUsers(): Member[] {
    return [...this.members.values()];
  }

  isUserHost(id: string): boolean {
    return this.members.get(id)?.isHost ?? false;
  }

  changeUsername(username: string): void {
    this.#stay?.changeUsername(username);
  }

  /** Those who wait for the host's decision. */
  getPendingJoinRequests(): JoinRequest[] {
    return [...(this.#host?.joinRequests.values() ?? [])];
  }

  approveJoinRequest(id: string, username?: string): void {
    this.#host?.approve(id, username);
  }

  denyJoinRequest(id: string, reason = "Host denied your request"): void {
    this.#host?.deny(id, reason);
  }

  cancelJoinRequest(): void {
    if (this.#stay instanceof ClientStay) this.#stay.cancelRequest();
  }

  kickUser(id: string): void {
    this.#host?.kick(id);
  }

  getRoomPrivacy(): RoomPrivacy {
    return this.#stay?.privacy ?? "public";
  }

  changeRoomPrivacy(privacy: RoomPrivacy): void {
    if (!this.#host) throw new Error("Only the host can change room privacy");
    if (!isPrivacy(privacy)) throw new Error('Privacy must be either "public" or "private"');
    this.#host.changePrivacy(privacy);
  }

  get #host(): HostStay | null {
    return this.#stay instanceof HostStay ? this.#stay : null;
  }
}
