import type { SerialConnection } from "../../../io/serial.ts";
import { settledWithin } from "../../../util/settled-within.ts";

// The brick's direct commands, as its maker describes them in the "EV3 Communication Developer Kit".

const WITH_REPLY = 0x00;
const WITHOUT_REPLY = 0x80;

const OUTPUT_STOP = 0xa3;
const OUTPUT_SPEED = 0xa5;
const OUTPUT_START = 0xa6;
const OUTPUT_GET_COUNT = 0xb3;
const INPUT_DEVICE = 0x99;
const SOUND = 0x94;

const GET_TYPE = 5;
const READY_SI = 29;
const TONE = 1;

const COLOUR_SENSOR = 29;
const AMBIENT_LIGHT = 1;
const ULTRASONIC_SENSOR = 30;
const INFRARED_SENSOR = 33;

/** Numbers in a command begin with their size. */
const byte = (value: number) => [0x81, value & 0xff];
const word = (value: number) => [0x82, value & 0xff, (value >> 8) & 0xff];
/** The place in the answer for a result. */
const result = (offset: number) => [0xe1, offset];

const ports = [0, 1, 2, 3];
const motorBit: Readonly<Record<string, number>> = { A: 1, B: 2, C: 4, D: 8 };

/** Milliseconds between two questions for the sensors. */
const INTERVAL = 100;
/** Milliseconds for all their answers. */
const PATIENCE = 2000;

export class Brick {
  /** In centimetres. */
  distance = 0;
  /** In percent. */
  brightness = 0;
  /** In degrees, by motor. */
  readonly positions: Record<string, number> = { A: 0, B: 0, C: 0, D: 0 };

  readonly #connection: SerialConnection;
  #number = 0;
  #answers = new Map<number, (answer: DataView) => void>();
  #received: number[] = [];

  constructor(connection: SerialConnection) {
    this.#connection = connection;
    connection.onData = (bytes) => this.#receive(bytes);
  }

  /** Other devices on a serial port don't answer. */
  async begin(): Promise<this> {
    await this.#readSensors();
    return this;
  }

  /** Asks again and again as long as this tells so. */
  async follow(isConnected: () => boolean): Promise<void> {
    while (isConnected()) {
      // If an answer is lost, all are asked again.
      await settledWithin(PATIENCE, this.#readSensors());
      await new Promise((resolve) => setTimeout(resolve, INTERVAL));
    }
  }

  #send(type: number, resultSize: number, code: number[]): { number: number; written: Promise<void> } {
    const number = (this.#number = (this.#number + 1) & 0xffff);
    const body = [number & 0xff, number >> 8, type, resultSize & 0xff, resultSize >> 8, ...code];
    return { number, written: this.#connection.write([body.length & 0xff, body.length >> 8, ...body]) };
  }

  #ask(resultSize: number, code: number[]): Promise<DataView> {
    return new Promise((resolve) => this.#answers.set(this.#send(WITH_REPLY, resultSize, code).number, resolve));
  }

  #receive(bytes: Uint8Array): void {
    this.#received.push(...bytes);
    for (;;) {
      const [low = 0, high = 0] = this.#received;
      const size = low + high * 256 + 2;
      if (this.#received.length < 2 || this.#received.length < size) return;
      const answer = new DataView(new Uint8Array(this.#received.splice(0, size)).buffer);
      const number = answer.getUint16(2, true);
      // Length, number and status come before the results.
      this.#answers.get(number)?.(new DataView(answer.buffer, 5));
      this.#answers.delete(number);
    }
  }

  async #readSensors(): Promise<void> {
    const types = await this.#ask(
      8,
      ports.flatMap((port) => [
        ...[INPUT_DEVICE, GET_TYPE, 0, port],
        ...[...result(port * 2), ...result(port * 2 + 1)],
      ]),
    );
    const read = async (port: number, mode: number) => {
      const code = [INPUT_DEVICE, READY_SI, 0, port, 0, mode, 1, ...result(0)];
      const answer = await this.#ask(4, code);
      return answer.byteLength < 4 ? 0 : answer.getFloat32(0, true) || 0;
    };
    for (const port of ports) {
      const type = types.byteLength < 8 ? 0 : types.getUint8(port * 2);
      if (type === ULTRASONIC_SENSOR || type === INFRARED_SENSOR) this.distance = await read(port, 0);
      if (type === COLOUR_SENSOR) this.brightness = await read(port, AMBIENT_LIGHT);
    }
    const counts = await this.#ask(
      16,
      ports.flatMap((port) => [OUTPUT_GET_COUNT, 0, port, ...result(port * 4)]),
    );
    if (counts.byteLength < 16) return;
    for (const port of ports) this.positions["ABCD"[port]!] = counts.getInt32(port * 4, true);
  }

  turn(motor: string, speed: number): Promise<void> {
    const bit = motorBit[motor]!;
    const code =
      speed === 0 ? [OUTPUT_STOP, 0, bit, 1] : [OUTPUT_SPEED, 0, bit, ...byte(Math.round(speed)), OUTPUT_START, 0, bit];
    return this.#send(WITHOUT_REPLY, 0, code).written;
  }

  /** Frequency in hertz, duration in milliseconds. */
  beep(frequency: number, duration: number): void {
    this.#send(WITHOUT_REPLY, 0, [SOUND, TONE, ...byte(50), ...word(frequency), ...word(duration)]);
  }
}
