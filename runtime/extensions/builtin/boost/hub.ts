/*
 * Drives a hub over Bluetooth by writing bytes, and keeps the latest tilt and colour from the
 * messages that it sends back. Nothing arrives until `begin` has set up the listener. Messages
 * about plugged-in parts fill a map from port to kind, which then decides how a port's values are
 * read and which ports get the light's colour.
 */
import type { BluetoothConnection, DeviceRequest } from "../../../io/bluetooth.ts";
import { Tilt } from "../tilt.ts";

// The hub's messages, as its maker describes them in "LEGO Wireless Protocol 3".

const SERVICE = "00001623-1212-efde-1623-785feabcd123";
const MESSAGES = "00001624-1212-efde-1623-785feabcd123";

export const hubRequest: DeviceRequest = { filters: [{ services: [SERVICE] }] };

const ATTACHED_IO = 0x04;
const INPUT_FORMAT = 0x41;
const PORT_VALUE = 0x45;
const PORT_OUTPUT = 0x81;

const START_SPEED = 0x07;
const WRITE_DIRECT = 0x51;
/** Carry out at once, and report nothing. */
const AT_ONCE = 0x10;

const VISION_SENSOR = 0x25;
const TILT_SENSOR = 0x28;
const LIGHT = 0x17;

const motorPorts: Readonly<Record<string, number>> = { A: 0, B: 1, C: 2, D: 3 };

/** What the vision sensor calls the colours that it knows. */
const colours: Readonly<Record<number, string>> = {
  0: "black",
  3: "blue",
  5: "green",
  7: "yellow",
  9: "red",
  10: "white",
};

export class Hub {
  readonly tilt = new Tilt();
  colour = "";
  /** Port -> kind of what is plugged in there. */
  readonly #devices = new Map<number, number>();
  readonly #connection: BluetoothConnection;

  constructor(connection: BluetoothConnection) {
    this.#connection = connection;
  }

  async begin(): Promise<this> {
    await this.#connection.listen(SERVICE, MESSAGES, (message) => this.#receive(message));
    return this;
  }

  /** A hub number follows the length; there is only one. */
  #send(...bytes: number[]): Promise<void> {
    // The length counts itself and the hub number: stopping a motor passes six bytes, so the
    // message starts with 8.
    return this.#connection.write(SERVICE, MESSAGES, [bytes.length + 2, 0, ...bytes]);
  }

  #receive(message: DataView): void {
    const type = message.getUint8(2);
    const port = message.getUint8(3);
    if (type === ATTACHED_IO) {
      const isThere = message.getUint8(4) > 0;
      if (!isThere) this.#devices.delete(port);
      else this.#attach(port, message.getUint16(5, true));
    } else if (type === PORT_VALUE) {
      const kind = this.#devices.get(port);
      // Tilt comes as signed bytes, so 0xF6 is read as -10.
      if (kind === TILT_SENSOR) this.tilt.set(message.getInt8(4), message.getInt8(5));
      if (kind === VISION_SENSOR) this.colour = colours[message.getUint8(4)] ?? "";
    }
  }

  #attach(port: number, kind: number): void {
    this.#devices.set(port, kind);
    // Parts of other kinds stay in the map, but no input format is requested for them.
    const mode = { [TILT_SENSOR]: 0, [VISION_SENSOR]: 0, [LIGHT]: 1 }[kind];
    if (mode === undefined) return;
    // A light is only written to, so it is set up without reports.
    const reports = kind === LIGHT ? 0 : 1;
    // Every change of 1 or more.
    this.#send(INPUT_FORMAT, port, mode, 1, 0, 0, 0, reports).catch(() => {});
  }

  turn(motor: string, speed: number): Promise<void> {
    const port = motorPorts[motor]!;
    // A negative speed becomes its two's complement byte: -50 is sent as 206. Zero takes a direct
    // write instead of a start command.
    const bytes = speed === 0 ? [WRITE_DIRECT, 0, 0] : [START_SPEED, Math.round(speed) & 0xff, 100, 0];
    return this.#send(PORT_OUTPUT, port, AT_ONCE, ...bytes);
  }

  async setLight(red: number, green: number, blue: number): Promise<void> {
    // Lights are written one after another, each waiting for the one before; with no light plugged
    // in, the promise resolves without a write.
    for (const [port, kind] of this.#devices) {
      if (kind === LIGHT) await this.#send(PORT_OUTPUT, port, AT_ONCE, WRITE_DIRECT, 1, red, green, blue);
    }
  }
}
