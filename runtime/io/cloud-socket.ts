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
  /** What others have to know even if it happened while there was no connection. */
  private queuedData: Message[] = [];
  private waiting: string[] = [];
  private sending: ReturnType<typeof setTimeout> | undefined;
  private reconnecting: ReturnType<typeof setTimeout> | undefined;
  private isClosed = false;

  constructor(private readonly settings: Settings) {
    this.hosts = [settings.hosts].flat();
    this.onInvalidUsername = settings.onInvalidUsername ?? (() => {});
    this.openConnection();
  }

  private openConnection(): void {
    const host = withScheme(this.hosts[this.connectionAttempts % this.hosts.length] ?? "");
    this.connectionAttempts++;
    try {
      this.connection = new WebSocket(host);
    } catch (error) {
      log.warn("Websocket support is not available in this browser", error);
      this.connection = null;
      return;
    }
    this.connection.onopen = () => this.onOpen();
    this.connection.onmessage = ({ data }) => this.onMessage(String(data));
    this.connection.onclose = ({ code }) => this.onClose(code);
  }

  private onOpen(): void {
    this.connectionAttempts = 1;
    this.send({ method: "handshake" });
    log.info("Successfully connected to clouddata server.");
    for (const message of this.queuedData.splice(0)) this.send(message);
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
      const { method, name, value } = message ?? {};
      const isValue = ["string", "number", "boolean"].includes(typeof value);
      if (method === "set" && typeof name === "string" && isValue) this.settings.onUpdate(name, value);
    }
  }

  private onClose(code: number): void {
    this.dropWaiting();
    if (this.isClosed) return;
    const reason = finalCodes[code];
    log.info(reason ?? "Closed connection to websocket");
    if (code === INVALID_USERNAME) this.onInvalidUsername();
    if (reason) return;
    const longest = 1000 * (2 ** Math.min(this.connectionAttempts, MOST_DOUBLINGS) - 1);
    const delay = Math.random() * longest;
    log.info(`Reconnecting in ${(delay / 1000).toFixed(1)}s, attempt ${this.connectionAttempts}`);
    this.reconnecting = setTimeout(() => this.openConnection(), delay);
  }

  private writeToServer(message: Message): void {
    if (this.connection?.readyState === WebSocket.OPEN) this.send(message);
    else if (message.method !== "set") this.queuedData.push(message);
  }

  /** One line every 50 ms. A later value of a variable takes the place of one that still waits. */
  private send({ method, name, new_name, value }: Message): void {
    const record = {
      method,
      user: normalise(this.settings.username),
      project_id: this.settings.projectId,
      ...(name ? { name } : {}),
      ...(new_name ? { new_name } : {}),
      ...(value === undefined || value === null ? {} : { value }),
    };
    const start = JSON.stringify({ ...record, value: undefined }).slice(0, -1);
    const old = method === "set" ? this.waiting.findIndex((line) => line.startsWith(start)) : -1;
    if (old >= 0) this.waiting[old] = JSON.stringify(record);
    else this.waiting.push(JSON.stringify(record));
    if (this.sending === undefined) this.sendNext();
  }

  private sendNext(): void {
    const line = this.waiting.shift();
    this.sending = line === undefined ? undefined : setTimeout(() => this.sendNext(), THROTTLE);
    if (line !== undefined) this.connection?.send(`${line}\n`);
  }

  private dropWaiting(): void {
    clearTimeout(this.sending);
    this.sending = undefined;
    this.waiting = [];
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
    this.isClosed = true;
    clearTimeout(this.reconnecting);
    this.dropWaiting();
    this.connectionAttempts = 0;
    this.connection?.close();
    this.connection = null;
  }
}
