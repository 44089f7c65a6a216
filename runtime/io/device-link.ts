import type { Runtime } from "../engine/runtime.ts";
import { vmLog } from "../util/logger.ts";
import { settledWithin } from "../util/settled-within.ts";

/** A device found during a scan. */
export interface FoundDevice {
  peripheralId: string;
  name: string;
  /** Signal strength in dBm, where it is known. */
  rssi?: number;
}

/** The device of an extension, as the connection dialog sees it. What becomes of each act is told by events. */
export interface Peripheral {
  /** A repeated scan starts anew. Found devices are told by `PERIPHERAL_LIST_UPDATE`. */
  scan(): void;
  connect(peripheralId: string): void;
  disconnect(): void;
  isConnected(): boolean;
}

export interface DeviceConnection {
  close(): void | Promise<void>;
}

/** A way to devices. */
export interface DeviceAccess<Connection extends DeviceConnection> {
  /** Gives nothing when there is none, or the user chooses none. Rejects when no device can be reached at all. */
  find(): Promise<FoundDevice[]>;
  /** `onLost` is called when the device has gone by itself. */
  open(peripheralId: string, onLost: () => void): Promise<Connection>;
}

/** What the user does not choose, or may not choose yet, is no failure of the web engine's list. */
export const isNoChoice = (error: unknown): boolean =>
  ["NotFoundError", "SecurityError", "AbortError"].includes((error as Error)?.name);

/** What a device sends may be cut short. It goes on with the next message. */
export const noteBroken = (error: unknown): void => vmLog.warn("a device has sent a broken message", error);

/** Milliseconds for a device to get ready. One that keeps silent, or is of another kind, would be waited for for ever. */
const PATIENCE = 10_000;
/** Milliseconds for a device to hear the last words, and for its connection to end. */
const FAREWELL = 1000;

/**
 * Keeps an extension's one connection. `begin` prepares the device before it counts as connected, and gives what the
 * extension talks with.
 */
export class DeviceLink<Connection extends DeviceConnection, Device> implements Peripheral {
  #connection: Connection | null = null;
  #device: Device | null = null;
  /** Changes with everything that makes an unfinished scan or connection void. */
  #attempt = {};
  /** Resolves when the last connection has ended. A device takes only one at a time. */
  #ended: Promise<unknown> = Promise.resolve();

  constructor(
    private readonly runtime: Runtime,
    private readonly extensionId: string,
    private readonly access: DeviceAccess<Connection>,
    private readonly begin: (connection: Connection) => Promise<Device>,
    /** The last words to a device before the connection is closed. */
    private readonly end: (device: Device) => Promise<unknown> | null = () => null,
  ) {
    runtime.peripherals.set(extensionId, this);
    globalThis.addEventListener?.("pagehide", this.#leavePage);
  }

  /** Null without a connection. */
  get device(): Device | null {
    return this.#connection && this.#device;
  }

  isConnected(): boolean {
    return this.#connection !== null;
  }

  #begin(): () => boolean {
    const attempt = {};
    this.#attempt = attempt;
    return () => this.#attempt === attempt;
  }

  #fail(error: unknown): void {
    vmLog.error(`the device of ${this.extensionId} cannot be reached`, error);
    this.runtime.emit("PERIPHERAL_REQUEST_ERROR", { extensionId: this.extensionId });
  }

  async scan(): Promise<void> {
    const isCurrent = this.#begin();
    try {
      const devices = await this.access.find();
      if (!isCurrent()) return;
      const list = Object.fromEntries(devices.map((device) => [device.peripheralId, device]));
      if (devices.length > 0) this.runtime.emit("PERIPHERAL_LIST_UPDATE", list);
      else this.runtime.emit("PERIPHERAL_SCAN_TIMEOUT", { extensionId: this.extensionId });
    } catch (error) {
      if (isCurrent()) this.#fail(error);
    }
  }

  async connect(peripheralId: string): Promise<void> {
    this.#close();
    const isCurrent = this.#begin();
    let connection: Connection | undefined;
    let device: Device | null = null;
    let endAttempt = (_reason: Error) => {};
    const gone = new Promise<never>((_, reject) => {
      endAttempt = reject;
    });
    gone.catch(() => {});
    try {
      await settledWithin(FAREWELL, this.#ended);
      if (!isCurrent()) return;
      connection = await this.access.open(peripheralId, () => {
        endAttempt(new Error("The device has gone while it was being connected."));
        if (isCurrent() && this.#connection) this.#lose();
      });
      if (isCurrent()) {
        const beginning = Promise.race([this.begin(connection), gone]);
        if (!(await settledWithin(PATIENCE, beginning))) throw new Error("The device does not answer.");
        device = await beginning;
      }
    } catch (error) {
      if (isCurrent()) {
        // The end of this connection is no second failure.
        this.#begin();
        this.#fail(error);
      }
      if (connection) this.#leave(connection);
      return;
    }
    // The user has given up meanwhile.
    if (!isCurrent()) return this.#leave(connection);
    this.#connection = connection;
    this.#device = device;
    this.runtime.emit("PERIPHERAL_CONNECTED", { extensionId: this.extensionId });
  }

  /** A robot must not drive on when the window has been closed. */
  #leavePage = (): void => this.disconnect();

  disconnect(): void {
    this.#begin();
    this.#close();
  }

  #close(): void {
    const connection = this.#connection;
    if (!connection) return;
    const lastWords = this.end(this.#device!);
    this.#connection = null;
    this.#leave(connection, lastWords);
    this.runtime.emit("PERIPHERAL_DISCONNECTED", { extensionId: this.extensionId });
  }

  #leave(connection: Connection, lastWords: Promise<unknown> | null = null): void {
    const close = () => connection.close();
    this.#ended = Promise.resolve(lastWords ? settledWithin(FAREWELL, lastWords).then(close, close) : close());
  }

  #lose(): void {
    this.#begin();
    const { extensionId, runtime } = this;
    this.#leave(this.#connection!);
    this.#connection = null;
    runtime.emit("PERIPHERAL_DISCONNECTED", { extensionId });
    runtime.emit("PERIPHERAL_CONNECTION_LOST_ERROR", { extensionId });
  }

  /** The extension goes. */
  dispose(): void {
    this.disconnect();
    globalThis.removeEventListener?.("pagehide", this.#leavePage);
    this.runtime.peripherals.delete(this.extensionId);
  }
}
