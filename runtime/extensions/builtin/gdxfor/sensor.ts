import type { BluetoothConnection, DeviceRequest } from "../../../io/bluetooth.ts";
import { Readings } from "./readings.ts";

// The sensor's messages, as its maker's own package "godirect" speaks them.

const SERVICE = "d91714ef-28b9-4f91-ba16-f0d9a604f112";
const COMMANDS = "f4bf14a6-c7d5-4b6d-8aa8-df1a7c83adcb";
const ANSWERS = "b41e6675-a329-40e0-aa01-44d2f444babe";

export const sensorRequest: DeviceRequest = { filters: [{ namePrefix: "GDX-FOR" }], optionalServices: [SERVICE] };

const BEGIN = 0x1a;
const greeting = [0xa5, 0x4a, 6, 0x49, 7, 0x48, 8, 0x47, 9, 0x46, 10, 0x45, 11, 0x44, 12, 0x43, 13, 0x42, 14, 0x41];
const SET_INTERVAL = 0x1b;
const MEASURE = 0x18;

const MEASUREMENT = 0x20;
/** Kinds of measurements: of several sensors, with 2 or 4 bytes that name them, and of one. Others bring no values. */
const SEVERAL = 6;
const SEVERAL_WIDE = 7;
const ONE: readonly number[] = [8, 10];
const ONE_IN_WHOLE_NUMBERS: readonly number[] = [9, 11];

// What it measures, by number. Of three axes the last one comes last.
const FORCE = 1;
const ACCELERATION_Z = 4;
const ROTATION_Z = 7;
const numbers = [1, 2, 3, 4, 5, 6, 7];
const ALL = 0b1111_1110;

/** Microseconds between two measurements. */
const INTERVAL = 50_000;

/** A message goes in pieces of so many bytes. */
const PIECE = 20;

const long = (value: number) => [0, 8, 16, 24].map((shift) => (value >> shift) & 0xff);
const nothing = (count: number) => new Array<number>(count).fill(0);

export class Sensor {
  readonly #readings = new Readings();
  readonly #connection: BluetoothConnection;
  /** The last value of each number. */
  readonly #values = nothing(8);
  /** Counts down with each command. */
  #number = 0xff;
  readonly #answers = new Map<number, (status: number) => void>();
  #received: number[] = [];

  constructor(connection: BluetoothConnection) {
    this.#connection = connection;
  }

  /** Has it measure from now on. */
  async begin(): Promise<Readings> {
    await this.#connection.listen(SERVICE, ANSWERS, (piece) => this.#receive(piece));
    await this.#ask(BEGIN, greeting);
    await this.#ask(SET_INTERVAL, [0xff, 0, ...long(INTERVAL), ...nothing(4)]);
    const status = await this.#ask(MEASURE, [0xff, 1, ...long(ALL), ...nothing(8)]);
    if (status !== 0) throw new Error("The sensor does not measure.");
    return this.#readings;
  }

  async #ask(command: number, parameters: readonly number[]): Promise<number> {
    const number = --this.#number;
    const message = [0x58, parameters.length + 5, number, 0, command, ...parameters];
    message[3] = message.reduce((sum, byte) => sum + byte) & 0xff;
    const answer = new Promise<number>((resolve) => this.#answers.set(number, resolve));
    for (let at = 0; at < message.length; at += PIECE) {
      await this.#connection.write(SERVICE, COMMANDS, message.slice(at, at + PIECE));
    }
    return answer;
  }

  #receive(piece: DataView): void {
    const bytes = Array.from({ length: piece.byteLength }, (_, at) => piece.getUint8(at));
    const [, expected = 0] = this.#received;
    // What is too long for the rest of a message begins another one: that rest was lost.
    const isRest = this.#received.length + bytes.length <= expected;
    this.#received = isRest ? [...this.#received, ...bytes] : bytes;
    const [, length = 0] = this.#received;
    const isWhole = this.#received.length >= length;
    if (!isWhole && this.#received.length >= PIECE) return;
    const message = new DataView(new Uint8Array(this.#received.slice(0, length)).buffer);
    this.#received = [];
    // Only the last piece is a short one: the beginning was lost.
    if (!isWhole) return;
    if (message.getUint8(0) === MEASUREMENT) this.#measure(message);
    else this.#answers.get(message.getUint8(5))?.(message.byteLength > 6 ? message.getUint8(6) : 0);
  }

  /** One message may bring several values of each number. */
  #measure(message: DataView): void {
    const kind = message.getUint8(4);
    const isWhole = ONE_IN_WHOLE_NUMBERS.includes(kind);
    let measured = [message.getUint8(6)];
    let start = 8;
    if (kind === SEVERAL || kind === SEVERAL_WIDE) {
      measured = numbers.filter((number) => message.getUint8(5) & (1 << number));
      start = kind === SEVERAL ? 9 : 11;
    } else if (!isWhole && !ONE.includes(kind)) return;
    for (let at = start, i = 0; at + 4 <= message.byteLength; at += 4, i++) {
      const value = isWhole ? message.getInt32(at, true) : message.getFloat32(at, true);
      this.#take(measured[i % measured.length]!, value);
    }
  }

  #take(number: number, value: number): void {
    if (!Number.isFinite(value)) return;
    this.#values[number] = value;
    const [, , x = 0, y = 0, z = 0, ...rotation] = this.#values;
    if (number === FORCE) this.#readings.setForce(value);
    if (number === ACCELERATION_Z) this.#readings.setAcceleration([x, y, z]);
    if (number === ROTATION_Z) this.#readings.rotation = Math.hypot(...rotation);
  }
}
