/*
 * Carries changes of cloud variables to a server and back over one WebSocket. Outgoing changes
 * pass through `writeToServer` into `queuedData`, from which `sendNext` takes one at a time while
 * the connection is open. Incoming lines go through `onMessage`, which hands values to `onUpdate`.
 * A closed connection leads to `onClose`, which clears the queue of what is stale and opens
 * another after a random delay, unless the code is final. Building a provider connects at once;
 * `requestCloseConnection` ends it without a return.
 */
import { createLogger } from "../util/logger.ts";
import type { CloudProvider } from "./cloud.ts";

const log = createLogger("cloud");

/** Codes with which a server says that there is no use in trying again. */
const finalCodes: Readonly<Record<number, string>> = {
  4002: "Cloud username is invalid. Not reconnecting.",
  4003: "The server is full. Not reconnecting.",
  4004: "Cloud variables are disabled for this project. Not reconnecting.",
};
const INVALID_USERNAME = 4002;
const THROTTLE = 50;
/**
 * Caps the longest wait at 1000 * (2^5 - 1) ms, which is 31 seconds.
 */
const MOST_DOUBLINGS = 5;

interface Message {
  method: "handshake" | "create" | "set" | "rename" | "delete";
  name?: string;
  new_name?: string;
  value?: unknown;
}

interface Settings {
  /** One address, or several that are tried in turn. */
  hosts: string | readonly string[];
  projectId: string | number;
  username: string;
  onUpdate(name: string, value: unknown): void;
  onInvalidUsername?(): void;
}

/** Players that never chose a name are all the same to the server. */
const normalise = (name: string): string => (/^player\d{2,7}$/i.test(name) ? "player" : name);

/**
 * Keeps an address that names its scheme. Others get ws on a page loaded over http and wss
 * everywhere else, also where there is no page.
 */
function withScheme(host: string): string {
  if (/wss?:\/\//.test(host)) return host;
  return `${globalThis.location?.protocol === "http:" ? "ws" : "wss"}://${host}`;
}

/** Shares cloud variables over a server, as one JSON record a line. */
export class WebSocketCloudProvider implements CloudProvider {
  onInvalidUsername: () => void;
  connection: WebSocket | null = null;
  connectionAttempts = 0;
  private readonly hosts: readonly string[];
  /** Whoever got into one comes back to it: those who play together are there. */
  private nextHost = 0;
  /** What waits for its turn, or for a connection. */
  private queuedData: Message[] = [];
  private sending: ReturnType<typeof setTimeout> | undefined;
  private reconnecting: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly settings: Settings) {
    this.hosts = [settings.hosts].flat();
    this.onInvalidUsername = settings.onInvalidUsername ?? (() => {});
    this.openConnection();
  }

  private openConnection(): void {
    const place = this.nextHost;
    const host = withScheme(this.hosts[place] ?? "");
    // Moves on before the outcome is known, so a failed attempt leads to the next host: with two
    // hosts 0, 1, 0. `onopen` sets it back to the one that answered.
    this.nextHost = (place + 1) % this.hosts.length;
    this.connectionAttempts++;
    try {
      this.connection = new WebSocket(host);
    } catch (error) {
      log.warn("Websocket support is not available in this browser", error);
      this.connection = null;
      return;
    }
    this.connection.onopen = () => {
      this.nextHost = place;
      this.onOpen();
    };
    this.connection.onmessage = ({ data }) => this.onMessage(String(data));
    this.connection.onerror = (event) => log.warn(`Websocket connection error: ${JSON.stringify(event)}`);
    this.connection.onclose = ({ code }) => this.onClose(code);
  }

  private onOpen(): void {
    // Counting starts over at 1, so the wait after the next loss is at most one second.
    this.connectionAttempts = 1;
    log.info("Successfully connected to clouddata server.");
    // The handshake goes ahead of changes that gathered while there was no connection.
    this.queuedData.unshift({ method: "handshake" });
    this.sendNext();
  }

  private onMessage(text: string): void {
    for (const line of text.split("\n").filter(Boolean)) {
      let message: Message | null;
      try {
        message = JSON.parse(line) as Message | null;
      } catch {
        log.warn("The cloud server sent something that is no record");
        return;
      }
      // The text "null" parses without an error and could not be taken apart.
      const { method, name, value } = message ?? {};
      const isValue = ["string", "number", "boolean"].includes(typeof value);
      if (method === "set" && typeof name === "string" && isValue) this.settings.onUpdate(name, value);
    }
  }

  private onClose(code: number): void {
    this.stopSending();
    const reason = finalCodes[code];
    log.info(reason ?? "Closed connection to websocket");
    if (code === INVALID_USERNAME) this.onInvalidUsername();
    if (reason) return;
    // The first attempt gives up to 1 second, the third up to 7. The random share keeps clients
    // that lost the same server from all returning at once.
    const longest = 1000 * (2 ** Math.min(this.connectionAttempts, MOST_DOUBLINGS) - 1);
    const delay = Math.random() * longest;
    log.info(`Reconnecting in ${(delay / 1000).toFixed(1)}s, attempt ${this.connectionAttempts}`);
    this.reconnecting = setTimeout(() => this.openConnection(), delay);
  }

  private get isOpen(): boolean {
    return this.connection?.readyState === WebSocket.OPEN;
  }

  private writeToServer(message: Message): void {
    const isSet = message.method === "set";
    if (isSet && !this.isOpen) return;
    // Looks at both names, so a value never overtakes a rename. After set a, rename a to b, set b,
    // the last entry about b is the rename, and the new value queues behind it.
    const last = this.queuedData.findLast(({ name, new_name }) => [name, new_name].includes(message.name));
    // A later value takes the place of one that still waits.
    if (isSet && last?.method === "set") last.value = message.value;
    else this.queuedData.push(message);
    // A running timer will fetch the message itself; sending here would break the pace.
    if (this.isOpen && this.sending === undefined) this.sendNext();
  }

  /** One line every 50 ms. */
  private sendNext(): void {
    const message = this.isOpen ? this.queuedData.shift() : undefined;
    // The timer starts even when the queue is now empty, so a change made right afterwards still
    // waits. Once it finds nothing to send, `sending` is undefined and the next change goes out at
    // once.
    this.sending = message && setTimeout(() => this.sendNext(), THROTTLE);
    if (message) this.connection?.send(`${JSON.stringify(this.recordOf(message))}\n`);
  }

  private recordOf({ method, name, new_name, value }: Message): object {
    return {
      method,
      user: normalise(this.settings.username),
      project_id: this.settings.projectId,
      ...(name ? { name } : {}),
      ...(new_name ? { new_name } : {}),
      ...(value === undefined || value === null ? {} : { value }),
    };
  }

  /** Old values are of no use later. Which variables there are, others have to know whenever that changed. */
  private stopSending(): void {
    clearTimeout(this.sending);
    this.sending = undefined;
    // `onOpen` adds a fresh handshake, so one left unsent would go out twice.
    this.queuedData = this.queuedData.filter(({ method }) => method !== "set" && method !== "handshake");
  }

  createVariable(name: string, value: unknown): void {
    this.writeToServer({ method: "create", name, value });
  }

  updateVariable(name: string, value: unknown): void {
    this.writeToServer({ method: "set", name, value });
  }

  renameVariable(oldName: string, newName: string): void {
    this.writeToServer({ method: "rename", name: oldName, new_name: newName });
  }

  deleteVariable(name: string): void {
    this.writeToServer({ method: "delete", name });
  }

  requestCloseConnection(): void {
    const { connection } = this;
    if (connection) {
      if (connection.readyState < WebSocket.CLOSING) {
        log.info("Request close cloud connection without reconnecting");
      }
      // With its handler still in place, this close would count as a loss and plan a new
      // connection.
      connection.onclose = null;
      connection.onerror = null;
      connection.close();
    }
    this.connection = null;
    this.connectionAttempts = 0;
    // A provider that is between two connections has this timer waiting, which would connect
    // again.
    clearTimeout(this.reconnecting);
    this.stopSending();
  }
}
