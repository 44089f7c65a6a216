import type { BlockArguments } from "../../../engine/plan.ts";
import type { Runtime } from "../../../engine/runtime.ts";
import { BluetoothAccess } from "../../../io/bluetooth.ts";
import { DeviceLink } from "../../../io/device-link.ts";
import { holds } from "../comparisons.ts";
import { describe } from "../describe.ts";
import { Motors } from "../motors.ts";
import { directionTexts } from "../tilt.ts";
import { Hub, hubRequest } from "./hub.ts";

/** Moves models of LEGO Education WeDo 2.0 and reads their sensors. */
export class WeDo {
  readonly #link;
  readonly #motors: Motors;

  constructor(runtime: Runtime) {
    this.#link = new DeviceLink(runtime, "wedo2", new BluetoothAccess(hubRequest), (connection) =>
      new Hub(connection).begin(),
    );
    this.#motors = new Motors(runtime, "wedo2", "AB", (motor, speed) => this.#link.device?.turn(motor, speed));
  }

  getInfo() {
    return describe("wedo2", {
      name: "WeDo 2.0",
      icon: "M3 10h18v8H3zM7 10V7h3v3M14 10V7h3v3M7 14h.01M11 14h6",
      showStatusButton: true,
      texts: {
        motor: { id: "wedo2.motor", defaultMessage: "turn motor [MOTOR_ID] on" },
        motorOnFor: { id: "wedo2.motorOnFor", defaultMessage: "turn motor [MOTOR_ID] on for [DURATION] seconds" },
        setMotorPower: { id: "wedo2.setMotorPower", defaultMessage: "set motor [MOTOR_ID] power to [POWER] %" },
        setMotorDirection: {
          id: "wedo2.setMotorDirection",
          defaultMessage: "set motor [MOTOR_ID] direction to [MOTOR_DIRECTION]",
        },
        getMotorPower: { id: "wedo2.getMotorPower", defaultMessage: "power of motor [MOTOR_ID]" },
        getMotorDirection: { id: "wedo2.getMotorDirection", defaultMessage: "direction of motor [MOTOR_ID]" },
        whenDistance: { id: "wedo2.whenDistance", defaultMessage: "when distance [OP] [DISTANCE]" },
        whenTilt: { id: "wedo2.whenTilt", defaultMessage: "when tilted [TILT_DIRECTION_ANY]" },
        getDistance: { id: "wedo2.getDistance", defaultMessage: "distance" },
        getTilt: { id: "wedo2.getTilt", defaultMessage: "tilt angle [TILT_DIRECTION_ANY]" },
      },
      menuTexts: {
        MOTOR_ID: { all: { id: "wedo2.all", defaultMessage: "all" } },
        MOTOR_DIRECTION: {
          "this way": { id: "wedo2.thisWay", defaultMessage: "this way" },
          "that way": { id: "wedo2.thatWay", defaultMessage: "that way" },
          reverse: { id: "wedo2.reverse", defaultMessage: "reverse" },
        },
        TILT_DIRECTION_ANY: directionTexts,
      },
    });
  }

  motor({ MOTOR_ID }: BlockArguments): void {
    this.#motors.start(MOTOR_ID);
  }

  motorOnFor({ DURATION, MOTOR_ID }: BlockArguments): Promise<void> {
    return this.#motors.startFor(MOTOR_ID, DURATION);
  }

  setMotorPower({ MOTOR_ID, POWER }: BlockArguments): void {
    this.#motors.setPower(MOTOR_ID, POWER);
  }

  setMotorDirection({ MOTOR_DIRECTION, MOTOR_ID }: BlockArguments): void {
    this.#motors.setDirection(MOTOR_ID, MOTOR_DIRECTION);
  }

  getMotorPower({ MOTOR_ID }: BlockArguments): number {
    return this.#motors.powerOf(MOTOR_ID);
  }

  getMotorDirection({ MOTOR_ID }: BlockArguments): string {
    return this.#motors.isReversed(MOTOR_ID) ? "that way" : "this way";
  }

  whenDistance({ DISTANCE, OP }: BlockArguments): boolean {
    const distance = this.#link.device?.distance ?? null;
    return distance !== null && holds(distance, OP, DISTANCE);
  }

  whenTilt({ TILT_DIRECTION_ANY }: BlockArguments): boolean {
    return this.#link.device?.tilt.isTowards(TILT_DIRECTION_ANY) ?? false;
  }

  getDistance(): number {
    return this.#link.device?.distance ?? 0;
  }

  getTilt({ TILT_DIRECTION_ANY }: BlockArguments): number {
    return this.#link.device?.tilt.angle(TILT_DIRECTION_ANY) ?? 0;
  }

  dispose(): void {
    this.#link.dispose();
  }
}
