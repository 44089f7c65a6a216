/*
 * Talks to a connected hub over Bluetooth: it follows what is plugged into each port, keeps the
 * latest tilt and distance, and sends speeds to motors. begin must run before readings arrive,
 * since it subscribes to both kinds of messages. The type noted for a port by #attach decides how
 * #receive reads a value and whether turn sends anything.
 */
import type { BluetoothConnection, DeviceRequest } from "../../../io/bluetooth.ts";
import { Tilt } from "../tilt.ts";

/**
 * The identifiers differ only in four digits: id("1527") begins with 00001527.
 */
const id = (part: string) => `0000${part}-1212-efde-1523-785feabcd123`;

const hub = { service: id("1523"), attached: id("1527") };
const ports = { service: id("4f0e"), values: id("1560"), format: id("1563"), command: id("1565") };

export const hubRequest: DeviceRequest = {
  filters: [{ services: [hub.service] }],
  optionalServices: [ports.service],
};

const MOTOR = 1;
const TILT_SENSOR = 34;
const DISTANCE_SENSOR = 35;

const PERCENT = 1;
const SI = 2;

const TURN = 1;
/** Holds a motor where it is; a speed of 0 would let it run out. */
const BRAKE = 127;

const motorPorts: Readonly<Record<string, number>> = { A: 1, B: 2 };

export class Hub {
  readonly tilt = new Tilt();
  /** From 0, near, to 100, far; null without a sensor for it. */
  distance: number | null = null;
  /** Port -> type of what is plugged in there. */
  readonly #types = new Map<number, number>();
  readonly #connection: BluetoothConnection;

  constructor(connection: BluetoothConnection) {
    this.#connection = connection;
  }

  async begin(): Promise<this> {
    // Values are listened to first, because #attach asks a sensor to send them as soon as it is
    // reported.
    await this.#connection.listen(ports.service, ports.values, (message) => this.#receive(message));
    await this.#connection.listen(hub.service, hub.attached, (message) => {
      const port = message.getUint8(0);
      // Clears the old reading even when another device takes the port, so that no value outlives
      // its sensor.
      this.#detach(port);
      if (message.getUint8(1) > 0) this.#attach(port, message.getUint8(3));
    });
    return this;
  }

  #detach(port: number): void {
    const type = this.#types.get(port);
    this.#types.delete(port);
    if (type === TILT_SENSOR) this.tilt.set(0, 0);
    if (type === DISTANCE_SENSOR) this.distance = null;
  }

  #attach(port: number, type: number): void {
    this.#types.set(port, type);
    const unit = { [TILT_SENSOR]: SI, [DISTANCE_SENSOR]: PERCENT }[type];
    // A motor has no unit here, so it is noted in #types but no format is written for it.
    if (unit === undefined) return;
    // The first kind of value, told with every change of 1 or more.
    this.#connection.write(ports.service, ports.format, [1, 2, port, type, 0, 1, 0, 0, 0, unit, 1]).catch(() => {});
  }

  #receive(message: DataView): void {
    // A value names only its port. Without a known type it fits neither case and is dropped.
    const type = this.#types.get(message.getUint8(1));
    if (type === TILT_SENSOR) this.tilt.set(message.getInt8(2), message.getInt8(3));
    if (type === DISTANCE_SENSOR) this.distance = message.getUint8(2);
  }

  async turn(motor: string, speed: number): Promise<void> {
    const port = motorPorts[motor]!;
    if (this.#types.get(port) !== MOTOR) return;
    // Negative speeds go out as two's complement: -50 becomes 206. Whatever rounds to 0, such as
    // 0.4, becomes BRAKE.
    const byte = (Math.round(speed) || BRAKE) & 0xff;
    await this.#connection.write(ports.service, ports.command, [port, TURN, 1, byte]);
  }
}
