import { type DeviceAccess, type DeviceConnection, isNoChoice, noteBroken } from "./device-link.ts";

/** The part of the web engine's serial interface that is used here. */
interface Port {
  readable: ReadableStream<Uint8Array>;
  writable: WritableStream<Uint8Array>;
  open(options: { baudRate: number }): Promise<void>;
  close(): Promise<void>;
}

export class SerialConnection implements DeviceConnection {
  /** Called with what arrives, in pieces of any length. */
  onData: (bytes: Uint8Array) => void = () => {};
  readonly #port: Port;
  readonly #reader: ReadableStreamDefaultReader<Uint8Array>;
  readonly #writer: WritableStreamDefaultWriter<Uint8Array>;

  constructor(port: Port, onLost: () => void) {
    this.#port = port;
    this.#reader = port.readable.getReader();
    this.#writer = port.writable.getWriter();
    void this.#read().then(onLost, onLost);
  }

  async #read(): Promise<void> {
    for (;;) {
      const { done, value } = await this.#reader.read();
      if (done) return;
      try {
        this.onData(value);
      } catch (error) {
        noteBroken(error);
      }
    }
  }

  /** Resolves when it is written. A lost device is noticed by its reader. */
  write(bytes: readonly number[]): Promise<void> {
    return this.#writer.write(new Uint8Array(bytes)).catch(() => {});
  }

  /** Of a device that has gone, only the port is left to be closed; until then it can't be opened again. */
  async close(): Promise<void> {
    await Promise.allSettled([this.#reader.cancel(), this.#writer.close()]);
    this.#reader.releaseLock();
    this.#writer.releaseLock();
    await this.#port.close().catch(() => {});
  }
}

/** Devices on a serial port, be it a cable or Bluetooth. The user picks the port in the web engine's own list. */
export class SerialAccess implements DeviceAccess<SerialConnection> {
  readonly #name: string;
  #port: Port | null = null;

  constructor(name: string) {
    this.#name = name;
  }

  async find() {
    const { serial } = globalThis.navigator as { serial?: { requestPort(): Promise<Port> } };
    if (!serial) throw new Error("There are no serial ports.");
    try {
      this.#port = await serial.requestPort();
    } catch (error) {
      if (isNoChoice(error)) return [];
      throw error;
    }
    return [{ peripheralId: this.#name, name: this.#name }];
  }

  async open(_peripheralId: string, onLost: () => void): Promise<SerialConnection> {
    if (!this.#port) throw new Error("No port was chosen.");
    await this.#port.open({ baudRate: 115_200 });
    return new SerialConnection(this.#port, onLost);
  }
}
