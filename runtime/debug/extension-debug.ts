import type { ExtensionManager } from "../extensions/manager.ts";
import { createLogger } from "../util/logger.ts";
import { settledWithin } from "../util/settled-within.ts";

const log = createLogger("extension-debug");

/** What the service needs of the runtime. */
interface DebuggedMachine {
  extensionManager: Pick<ExtensionManager, "getExtensionURLs" | "loadExtensionURL" | "workerURLs">;
}

/** The code editor's server on the same machine. By this name it is found whichever kind of address it listens on. */
const SERVER = "ws://localhost:1101";
const PING_INTERVAL = 30_000;
/** How long a version keeps the next one waiting, in milliseconds: it may never register its extension. */
const LONGEST_TURN = 2000;

type Message = { type: string; [detail: string]: unknown };

const tell = (event: string, detail: object) => globalThis.dispatchEvent(new CustomEvent(event, { detail }));

/**
 * Loads extensions that are being written in a code editor, each new version in place of the last one, and carries
 * comments between both editors. It connects only when it is asked to.
 */
export class ExtensionDebugService {
  #socket: WebSocket | null = null;
  #machine: DebuggedMachine | null = null;
  #pings: ReturnType<typeof setInterval> | undefined;
  #hasFailed = false;
  /** Versions load one after the other, so that the newest one stays. */
  #lastTurn: Promise<unknown> = Promise.resolve();
  #lastVersion = 0;
  /** Of each extension, the newest version that was loaded. */
  readonly #newest = new Map<string, { version: number; code: string }>();

  constructor() {
    log.info("Extension debug service loaded");
  }

  get ws(): WebSocket | null {
    return this.#socket;
  }

  init(machine: DebuggedMachine): void {
    this.#machine = machine;
    log.info("Extension debug service initialized");
    this.connect();
  }

  connect(): void {
    this.disconnect();
    this.#machine ??= (globalThis as { vm?: DebuggedMachine }).vm ?? null;
    let socket: WebSocket;
    try {
      socket = new WebSocket(SERVER);
    } catch (error) {
      this.#fail(error);
      return;
    }
    this.#socket = socket;
    // One that was replaced reports its end late.
    const whileCurrent =
      <Details>(handle: (details: Details) => void) =>
      (details: Details) => {
        if (this.#socket === socket) handle(details);
      };
    socket.onopen = whileCurrent(() => this.#handleOpen());
    socket.onclose = whileCurrent(() => this.#handleClose());
    socket.onerror = whileCurrent((error) => this.#fail(error));
    socket.onmessage = whileCurrent(({ data }: MessageEvent) => this.#handleMessage(data));
  }

  disconnect(): void {
    const socket = this.#socket;
    if (!socket) return;
    const isOver = socket.readyState === WebSocket.CLOSED;
    this.#socket = null;
    clearInterval(this.#pings);
    socket.close();
    if (!isOver) this.#handleClose();
  }

  isConnected(): boolean {
    return this.#socket?.readyState === WebSocket.OPEN;
  }

  isConnectionFailed(): boolean {
    return this.#hasFailed;
  }

  /** Without a connection the message is lost. */
  sendMessage(message: object): void {
    if (this.isConnected()) this.#socket!.send(JSON.stringify(message));
  }

  #handleOpen(): void {
    log.info("Kelvra VScode Toolbox Server connected");
    this.#hasFailed = false;
    this.sendMessage({ type: "status", connected: true });
    clearInterval(this.#pings);
    this.#pings = setInterval(() => this.sendMessage({ type: "ping" }), PING_INTERVAL);
    tell("extensionDebugStatus", { connected: true });
  }

  #handleClose(): void {
    log.info("Kelvra VScode Toolbox Server disconnected");
    clearInterval(this.#pings);
    tell("extensionDebugStatus", { connected: false });
  }

  #fail(problem: unknown): void {
    const error = (problem as { message?: string } | null)?.message || "Connection failed";
    log.error("Kelvra VScode Toolbox Server error:", error);
    this.#hasFailed = true;
    tell("extensionDebugStatus", { connected: false, error });
  }

  #handleMessage(data: string): void {
    try {
      const message: Message = JSON.parse(data);
      const { action, code, type } = message;
      if (type === "extension") {
        const load = () => settledWithin(LONGEST_TURN, this.#loadAndReport(String(code)));
        if (code) this.#lastTurn = this.#lastTurn.then(load);
      } else if (type === "comment") {
        if (action === "update" || action === "sync") tell("commentSyncUpdate", message);
      } else if (type !== "pong") log.warn("Unknown message type:", type);
    } catch (error) {
      log.error("Failed to handle WebSocket message:", error);
    }
  }

  async #loadAndReport(code: string): Promise<void> {
    const version = ++this.#lastVersion;
    try {
      const extensionId = await this.#load(code);
      const newest = this.#newest.get(extensionId);
      // One that was slow has taken the place of a later one.
      if (newest && newest.version > version) await this.#load(newest.code);
      else this.#newest.set(extensionId, { version, code });
      this.sendMessage({ type: "loadResult", success: true, extensionId, message: "Extension loaded successfully" });
      this.sendMessage({ type: "status", connected: true, extensionId });
    } catch (error) {
      log.error("Failed to load extension:", error);
      this.sendMessage({ type: "loadResult", success: false, error: (error as Error)?.message || "Unknown error" });
    }
  }

  /** Loads the code in place of what had its id, so that blocks in scripts stay. Gives the id. */
  async #load(code: string): Promise<string> {
    const manager = this.#machine?.extensionManager;
    if (!manager) throw new Error("VM or extensionManager not available");
    const url = `data:application/javascript,${encodeURIComponent(code)}`;
    const { workerURLs } = manager;
    // The same code again is to start anew.
    const former = Object.entries(workerURLs).filter(([, known]) => known === url);
    for (const [number] of former) delete workerURLs[Number(number)];
    const before = manager.getExtensionURLs();
    try {
      await manager.loadExtensionURL(url);
    } catch (error) {
      // It goes on running as it was, and projects have to name its address.
      Object.assign(workerURLs, Object.fromEntries(former));
      throw error;
    }
    const loaded = Object.entries(manager.getExtensionURLs()).flatMap(([id, address]) => (address === url ? [id] : []));
    const id = loaded.find((each) => !(each in before)) ?? loaded[0];
    if (id === undefined) throw new Error("Could not determine extension ID");
    return id;
  }
}
