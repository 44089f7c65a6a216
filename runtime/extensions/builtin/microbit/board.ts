import type { BluetoothConnection, DeviceRequest } from "../../../io/bluetooth.ts";

// The services that a program on the board offers over Bluetooth, as the board's makers describe them.

const id = (part: string) => `e95d${part}-251d-470a-a062-fa1922dfa9a8`;

const accelerometer = { service: id("0753"), data: id("ca4b") };
const magnetometer = { service: id("f2d8"), data: id("fb11"), bearing: id("9715"), calibration: id("b358") };
const buttons = { service: id("9882"), a: id("da90"), b: id("da91") };
const pins = { service: id("127b"), data: id("8d00"), analog: id("5899"), input: id("b9fe") };
const leds = { service: id("d91d"), matrix: id("7b77"), text: id("93ee") };

export const boardRequest: DeviceRequest = {
  filters: [{ namePrefix: "BBC micro:bit" }],
  optionalServices: [accelerometer, magnetometer, buttons, pins, leds].map(({ service }) => service),
};

type Vector = [x: number, y: number, z: number];

/** Pins with a hole for a clip. */
const largePins = 0b111;

/** What the board has reported last. */
export class Board {
  /** In thousandths of the earth's pull. */
  acceleration: Vector = [0, 0, -1000];
  magneticField: Vector = [0, 0, 0];
  /** In degrees from north. */
  bearing = 0;
  readonly buttons = { A: false, B: false };
  readonly pins = [false, false, false];

  readonly #connection: BluetoothConnection;

  constructor(connection: BluetoothConnection) {
    this.#connection = connection;
  }

  /** A program need not offer every service. Without any of them there is nothing to talk with. */
  async begin(): Promise<this> {
    const connection = this.#connection;
    const readVector = (value: DataView): Vector => [0, 2, 4].map((at) => value.getInt16(at, true)) as Vector;
    const attempts = [
      connection.listen(accelerometer.service, accelerometer.data, (value) => {
        this.acceleration = readVector(value);
      }),
      connection.listen(magnetometer.service, magnetometer.data, (value) => {
        this.magneticField = readVector(value);
      }),
      connection.listen(magnetometer.service, magnetometer.bearing, (value) => {
        this.bearing = value.getUint16(0, true);
      }),
      connection.listen(buttons.service, buttons.a, (value) => {
        this.buttons.A = value.getUint8(0) > 0;
      }),
      connection.listen(buttons.service, buttons.b, (value) => {
        this.buttons.B = value.getUint8(0) > 0;
      }),
      connection.write(pins.service, pins.analog, [0, 0, 0, 0]),
      connection.write(pins.service, pins.input, [largePins, 0, 0, 0]),
      connection.listen(pins.service, pins.data, (value) => {
        for (let at = 0; at + 1 < value.byteLength; at += 2) this.pins[value.getUint8(at)] = value.getUint8(at + 1) > 0;
      }),
      connection.write(leds.service, leds.matrix, [0, 0, 0, 0, 0]),
    ];
    const results = await Promise.allSettled(attempts);
    const failures = results.filter(({ status }) => status === "rejected");
    if (failures.length === attempts.length) throw (failures[0] as PromiseRejectedResult).reason;
    return this;
  }

  /** Five rows of five lights, "1" for those that are on. */
  show(lights: string): Promise<void> {
    const rows = [0, 5, 10, 15, 20].map((at) => Number.parseInt(lights.slice(at, at + 5).padEnd(5, "0"), 2) || 0);
    return this.#connection.write(leds.service, leds.matrix, rows);
  }

  showText(text: string): Promise<void> {
    return this.#connection.write(leds.service, leds.text, [...new TextEncoder().encode(text).slice(0, 20)]);
  }

  calibrateCompass(): Promise<void> {
    return this.#connection.write(magnetometer.service, magnetometer.calibration, [1]);
  }
}
