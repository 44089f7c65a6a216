import { newId } from "#runtime/util/ids.ts";
import { type MessageType, messageRules, type Payloads, type RoomPrivacy } from "../messages.ts";
import type { Connection, Endpoint } from "../network/endpoint.ts";
import { envelope, ownName, readMessage, readUsername } from "./envelope.ts";
import { type Phase, Stay } from "./stay.ts";

export interface JoinRequest {
  id: string;
  username: string;
}

/** Messages about who is in the room. They end here; all others are for the features. */
type MembershipHandlers = { [Type in MessageType]?: (payload: Record<string, unknown>, from: string) => void };

/** The host's side: lets people in, tells them of each other, and passes on what they send. */
export class HostStay extends Stay {
  readonly isHost = true;
  project = newId();
  /** Newcomers who wait for the user's decision, in the order in which they came. */
  readonly joinRequests = new Map<string, JoinRequest>();
  /** What people call themselves. Somebody else may have had that name when they came. */
  readonly #chosenNames = new Map<string, string>();
  readonly #connections = new Map<string, Connection>();
  #endpoint: Endpoint | null = null;

  get id(): string | null {
    return this.isMember ? this.hostId : null;
  }

  get phase(): Phase {
    return this.isMember ? "in" : "connecting";
  }

  get isFound(): boolean {
    return this.isMember;
  }

  open(): Promise<string> {
    return new Promise((resolve, reject) => {
      const endpoint = this.around.network.open(this.hostId);
      this.#endpoint = endpoint;
      endpoint.listen({
        onOpen: () => {
          this.isMember = true;
          const host = { id: this.hostId, username: this.username, isHost: true };
          this.members.set(host.id, host);
          resolve(host.id);
          this.around.events.emit("room-created", { roomId: this.roomId, hostId: this.hostId });
          this.around.events.emit("user-joined", host);
        },
        onConnection: (connection) => this.#register(connection),
        onError: (error) => {
          reject(error);
          // The room is lost when others can't find it any more. One client's trouble is its own.
          if (!this.isMember || !/taken|unavailable|server|network/i.test(error.message)) return;
          this.around.leave(true);
          this.around.events.emit("connection-failed", { error: error.message });
        },
      });
    });
  }

  end(): void {
    this.isMember = false;
    const connections = [...this.#connections.values()];
    this.#connections.clear();
    for (const connection of connections) connection.close();
    this.#endpoint?.destroy();
  }

  #register(connection: Connection): void {
    const { peer } = connection;
    const isCurrent = () => this.#connections.get(peer) === connection;
    const handleEnd = () => {
      if (isCurrent()) this.#depart(peer);
    };
    this.#depart(peer);
    this.#connections.set(peer, connection);
    connection.listen({
      onData: (value) => {
        if (isCurrent()) this.receive(value, peer);
      },
      onClose: handleEnd,
      onError: handleEnd,
    });
  }

  /** The sender is the peer at the other end, whatever the message says. */
  receive(value: unknown, from: string): void {
    const message = readMessage(value);
    if (!message || !this.#connections.has(from)) return;
    const rule = messageRules[message.type];
    if (rule.from === "host" || !(rule.isFromNewcomers || this.members.has(from))) return;
    const payload = { ...message.payload, sender: from } as Payloads[MessageType];
    if (rule.isEdit) Object.assign(payload, { eventOrigin: from });
    const own = this.#membership[message.type];
    if (own) {
      own(payload as unknown as Record<string, unknown>, from);
      return;
    }
    const passOn = (isTaken: boolean) => {
      if (isTaken && rule.isForwarded) this.sendToOthers(message.type, payload, from);
    };
    const taken = this.around.handle({ ...message, payload, sender: from }, from);
    if (typeof taken === "boolean") passOn(taken);
    else void taken.then(passOn);
  }

  readonly #membership: MembershipHandlers = {
    "user-join": (payload, from) => {
      if (this.members.has(from)) return;
      const username = this.#nameFor(from, payload.username);
      if (this.privacy === "private") {
        this.#ask(from, username);
        return;
      }
      this.joinRequests.set(from, { id: from, username });
      this.approve(from);
    },
    "join-request": ({ requester }, from) => {
      if (this.privacy !== "private" || this.members.has(from)) return;
      this.#ask(from, this.#nameFor(from, (requester as { username?: unknown } | null | undefined)?.username));
    },
    "join-cancelled": (_payload, from) => {
      if (!this.members.has(from)) this.#depart(from);
    },
    "username-change": ({ id, username }, from) => {
      const member = this.members.get(from);
      if (!member || id !== from) return;
      const renamed = { ...member, username: this.#nameFor(from, username) };
      this.members.set(from, renamed);
      this.around.events.emit("username-changed", { id: from, username: renamed.username, sender: from });
      // Its owner as well: it may be another one than he has chosen.
      this.#tellMembers(this.hostId);
    },
    "user-leave": (_payload, from) => this.#depart(from),
  };

  /** Everybody has a name, and nobody that of somebody else. */
  #nameFor(id: string, given: unknown): string {
    const others = [...this.members.values(), ...this.joinRequests.values()].filter((other) => other.id !== id);
    const chosen = readUsername(given);
    this.#chosenNames.set(id, chosen);
    return ownName(
      chosen,
      others.map(({ username }) => username),
    );
  }

  /** Whoever is back before his lost connection was noticed here has met himself, and gets his own name again. */
  #giveNamesBack(): void {
    for (const people of [this.members, this.joinRequests] as Map<string, JoinRequest>[]) {
      for (const [id, person] of people) {
        const chosen = this.#chosenNames.get(id);
        if (chosen === undefined || chosen === person.username || this.#nameFor(id, chosen) !== chosen) continue;
        people.set(id, { ...person, username: chosen });
      }
    }
  }

  #ask(id: string, username: string): void {
    this.joinRequests.set(id, { id, username });
    this.around.events.emit("join-request-received", { requesterId: id, requesterUsername: username });
  }

  /** Lets a waiting newcomer in. It learns of its own admission before the others do. */
  approve(id: string, username = this.joinRequests.get(id)?.username ?? ""): void {
    if (!this.joinRequests.delete(id)) return;
    const member = { id, username, isHost: false };
    const { events } = this.around;
    this.send("join-approved", { roomId: this.roomId, hostUsername: this.username }, id);
    this.members.set(id, member);
    events.emit("user-joined", member);
    this.send("users-list", { users: [...this.members.values()] }, id);
    this.sendToOthers("user-join", member, id);
    events.emit("users-updated", { users: [...this.members.values()] });
  }

  deny(id: string, reason: string): void {
    if (!this.joinRequests.delete(id)) return;
    this.send("join-denied", { reason }, id);
    this.#connections.get(id)?.close();
  }

  kick(id: string): void {
    if (id === this.hostId || !this.members.has(id)) return;
    this.send("kick-user", { targetId: id });
    this.#connections.get(id)?.close();
  }

  changePrivacy(privacy: RoomPrivacy): void {
    this.privacy = privacy;
    this.send("room-privacy", { privacy });
  }

  changeUsername(username: string): void {
    this.username = username;
    const own = { id: this.hostId, username: this.#nameFor(this.hostId, username) };
    this.members.set(own.id, { ...own, isHost: true });
    this.send("username-change", own);
  }

  /** Somebody has gone, or has never been let in. */
  #depart(id: string): void {
    const connection = this.#connections.get(id);
    this.#connections.delete(id);
    connection?.close();
    const { events } = this.around;
    const request = this.joinRequests.get(id);
    const member = this.members.get(id);
    for (const known of [this.joinRequests, this.members, this.withProject, this.#chosenNames]) known.delete(id);
    this.#giveNamesBack();
    if (request) events.emit("join-request-cancelled", { requesterId: id, requesterUsername: request.username });
    if (!member) return;
    events.emit("user-left", { id, username: member.username });
    this.#tellMembers(id);
  }

  /** Keeps everybody's list true when somebody has left or has another name. */
  #tellMembers(except: string): void {
    this.sendToOthers("users-list", { users: [...this.members.values()] }, except);
  }

  send<Type extends MessageType>(type: Type, payload: Payloads[Type], target?: string): void {
    if (target === undefined) this.sendToOthers(type, payload);
    else this.#sendTo(target, envelope(type, payload, this.hostId), { targetId: target });
  }

  /** To all members but one, the sender. What changes the project goes to those who have it. */
  sendToOthers<Type extends MessageType>(type: Type, payload: Payloads[Type], sender = this.hostId): void {
    const receivers = messageRules[type].isEdit ? this.withProject : this.members.keys();
    const message = envelope(type, payload, sender);
    for (const peer of receivers) if (peer !== sender) this.#sendTo(peer, message, { peer });
  }

  #sendTo(peer: string, message: { type: string }, failure: { peer: string } | { targetId: string }): void {
    const connection = this.#connections.get(peer);
    if (!connection?.isOpen) return;
    try {
      connection.send(message);
    } catch (error) {
      this.around.events.emit("message-send-failed", { type: message.type, error, ...failure });
    }
  }
}
