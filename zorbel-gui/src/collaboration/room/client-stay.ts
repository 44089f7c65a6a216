import { type MessageType, messageRules, type Payloads } from "../messages.ts";
import { envelope, isPrivacy, readMember, readMessage, readUsername } from "./envelope.ts";
import { HostLink } from "./host-link.ts";
import { generatePeerId } from "./peer-ids.ts";
import { type Phase, Stay } from "./stay.ts";

/** After so many failures in a row to reach the host nothing more is tried. */
const MOST_FAILURES = 5;
/** Without a network of its own a member tries for half an hour. All that is done meanwhile is kept for the others. */
const MOST_ATTEMPTS = 120;

type MembershipHandlers = { [Type in MessageType]?: (payload: Record<string, unknown>) => void };

/** A client's side: one connection, to the host, which it tries to get back when it is lost. */
export class ClientStay extends Stay {
  readonly isHost = false;
  project = "";
  id: string | null = null;
  #link: HostLink | null = null;
  /** The host has let this connection in. */
  #isLetIn = false;
  #failures = 0;
  #attempts = 0;
  #timer: ReturnType<typeof setTimeout> | undefined;

  /** One that lost its host stays a member while it tries to come back, but nothing gets through. */
  get phase(): Phase {
    if (!this.#link?.isOpen) return "connecting";
    return this.#isLetIn ? "in" : "waiting";
  }

  get isFound(): boolean {
    return this.#link?.isFound ?? false;
  }

  /** That others can find this window says nothing about the host: how the joining ends is told by events. */
  open(): Promise<string> {
    return new Promise((resolve, reject) => this.#reachHost(resolve, reject));
  }

  end(): void {
    clearTimeout(this.#timer);
    this.isMember = false;
    this.#link?.end();
  }

  #reachHost(handleFound?: (id: string) => void, handleRefusal?: (error: Error) => void): void {
    const id = generatePeerId(this.roomId);
    const { username, roomId } = this;
    this.#isLetIn = false;
    this.#link = new HostLink(
      this.around.network,
      id,
      { id: this.hostId, metadata: { username, roomId } },
      {
        onFound: () => {
          this.#becomeKnownAs(id);
          handleFound?.(id);
        },
        onOpen: () => {
          this.#failures = 0;
          this.#attempts = 0;
          this.around.events.emit("connected-to-host");
          this.#askToJoin();
          this.around.events.emit("awaiting-approval");
        },
        onData: (value) => this.receive(value, this.hostId),
        onFailure: (error, isFinal) => {
          // Without the server there is no use in waiting for the host, unless it was there before.
          if (this.id === null) handleRefusal?.(error);
          else this.#handleFailure(error, isFinal);
        },
        onLost: () => this.#tryAgain(),
      },
    );
  }

  #askToJoin(): void {
    if (this.id !== null) this.send("user-join", { id: this.id, username: this.username, isHost: false });
  }

  /** Each attempt has an id of its own. */
  #becomeKnownAs(id: string): void {
    const known = [...this.members.values()];
    this.members.clear();
    for (const member of known) {
      const isOwn = member.id === this.id;
      this.members.set(isOwn ? id : member.id, isOwn ? { ...member, id } : member);
    }
    this.id = id;
  }

  #handleFailure({ message }: Error, isFinal: boolean): void {
    // Without a network of his own, a member can't know whether the host has gone, and he has work for him.
    if (this.isFound || !this.isMember) this.#failures++;
    const { events, leave } = this.around;
    if (!isFinal && this.#failures < MOST_FAILURES && this.#attempts < MOST_ATTEMPTS) this.#tryAgain();
    else leave();
    events.emit("connection-failed", { error: message });
  }

  /** After 1, 2, 4, 8 and 16 seconds. */
  #tryAgain(): void {
    this.#timer = setTimeout(() => this.#reachHost(), Math.min(1000 * 2 ** this.#attempts++, 16_000));
  }

  receive(value: unknown, from: string): void {
    const message = readMessage(value);
    if (!message || from !== this.hostId || messageRules[message.type].from === "client") return;
    const payload = { ...message.payload, sender: message.sender } as Payloads[MessageType];
    const own = this.#membership[message.type];
    if (own) own(payload as unknown as Record<string, unknown>);
    else void this.around.handle({ ...message, payload }, this.hostId);
  }

  readonly #membership: MembershipHandlers = {
    "join-approved": () => {
      if (this.#isLetIn || this.id === null) return;
      const { events } = this.around;
      const own = { id: this.id, username: this.username, isHost: false };
      this.#isLetIn = true;
      this.isMember = true;
      this.members.set(own.id, own);
      events.emit("approval-resolved");
      events.emit("user-joined", own);
      events.emit("join-approved");
      events.emit("connected-to-host");
    },
    "join-denied": ({ reason }) => {
      const { events, leave } = this.around;
      events.emit("approval-resolved");
      events.emit("join-denied", typeof reason === "string" && reason ? reason : "Join request was denied");
      leave();
    },
    "users-list": ({ users }) => {
      if (!Array.isArray(users)) return;
      const own = this.id === null ? undefined : this.members.get(this.id);
      const members = users.map(readMember).filter((member) => member !== null);
      this.members.clear();
      for (const member of members) this.members.set(member.id, member);
      if (own && !this.members.has(own.id)) this.members.set(own.id, own);
      this.around.events.emit("users-updated", { users: [...this.members.values()] });
    },
    "user-join": (payload) => {
      const member = readMember(payload);
      if (!member) return;
      this.members.set(member.id, member);
      this.around.events.emit("user-joined", member);
    },
    "user-leave": ({ id }) => {
      const member = typeof id === "string" && id !== this.id && this.members.get(id);
      if (!member) return;
      this.members.delete(member.id);
      this.around.events.emit("user-left", { id: member.id, username: member.username });
    },
    "username-change": ({ id, username, sender }) => {
      const member = typeof id === "string" && id === sender && this.members.get(id);
      if (!member) return;
      const renamed = { ...member, username: readUsername(username) };
      this.members.set(member.id, renamed);
      this.around.events.emit("username-changed", { ...renamed, sender: member.id });
    },
    "kick-user": ({ targetId, sender }) => {
      if (targetId !== this.id || typeof targetId !== "string") return;
      this.around.leave();
      this.around.events.emit("kicked-from-room", { targetId, sender: String(sender) });
    },
    "room-privacy": ({ privacy }) => {
      if (!isPrivacy(privacy)) return;
      this.privacy = privacy;
      this.around.events.emit("room-privacy-changed", privacy);
    },
  };

  changeUsername(username: string): void {
    this.username = username;
    const own = this.id === null ? undefined : this.members.get(this.id);
    if (own) this.members.set(own.id, { ...own, username });
    if (own && this.#isLetIn) this.send("username-change", { id: own.id, username });
    // The host has to know whom it lets in.
    else this.#askToJoin();
  }

  /** Takes back the wish to join. */
  cancelRequest(): void {
    if (this.id !== null) this.send("join-cancelled", { id: this.id, username: this.username });
    this.around.leave();
  }

  send<Type extends MessageType>(type: Type, payload: Payloads[Type], target?: string): void {
    const link = this.#link;
    if (!link?.isOpen || this.id === null || (target ?? this.hostId) !== this.hostId) return;
    if (!this.#isLetIn && !messageRules[type].isFromNewcomers) return;
    try {
      link.send(envelope(type, payload, this.id));
    } catch (error) {
      this.around.events.emit("message-send-failed", {
        type,
        error,
        ...(target ? { targetId: target } : { peer: this.hostId }),
      });
    }
  }
}
