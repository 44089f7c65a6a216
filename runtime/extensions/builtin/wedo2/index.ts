/*
 * Joins the blocks of the extension to a hub that may or may not be connected. DeviceLink finds
 * and holds the hub, Motors keeps what scripts have set for the motors and calls back with a motor
 * and a speed, and the sensor blocks read the latest values straight from the hub. So motor blocks
 * go through Motors to Hub.turn, while readings come the other way without any waiting. Without a
 * hub each sensor block has a plain answer.
 */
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
    // The link and the motors need each other. The last callback looks #motors up only when it is
    // called, so it may be written before the field is set, but it must not be called before this
    // constructor is through.
    this.#link = new DeviceLink(
      runtime,
      "wedo2",
      new BluetoothAccess(hubRequest),
      (connection) => new Hub(connection).begin(),
      (hub) => this.#motors.leave(hub),
    );
    // The device is looked up at every call, not once, so a hub connected later is used without
    // building Motors anew. Without one the call gives undefined and nothing is sent. "AB" are the
    // names that motorPorts of the hub knows.
    this.#motors = new Motors(runtime, "wedo2", "AB", (motor, speed) => this.#link.device?.turn(motor, speed));
  }

  getInfo() {
    return describe("wedo2", {
      name: "WeDo 2.0",
      icon: "M10 11l11 .9a1 1 0 0 1 .8 1.1l-.665 4.158a1 1 0 0 1-.988.842H20M16 18h-5M18 5a1 1 0 0 0-1 1v5.573M3 4h8.129a1 1 0 0 1 .99.863L13 11.246M4 11V4M7 15h.01M8 10.1V4M16 18a2 2 0 1 0 4 0a2 2 0 1 0-4 0M2 15a5 5 0 1 0 10 0a5 5 0 1 0-10 0",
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
    // The promise goes back to the caller, so that the script can wait for it.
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
    // The same texts as the values of the MOTOR_DIRECTION menu, so a script can compare the answer
    // with them or put it into setMotorDirection.
    return this.#motors.isReversed(MOTOR_ID) ? "that way" : "this way";
  }

  whenDistance({ DISTANCE, OP }: BlockArguments): boolean {
    const distance = this.#link.device?.distance ?? null;
    // Null, for no hub or no sensor, must not be taken for 0, which is a real reading of something
    // near. Otherwise "distance < 50" would hold with nothing plugged in.
    return distance !== null && holds(distance, OP, DISTANCE);
  }

  whenTilt({ TILT_DIRECTION_ANY }: BlockArguments): boolean {
    // Uses the remembered state of Tilt with its two limits and not the bare angle: a lean of 12
    // degrees counts only if it came down from 15 or more.
    return this.#link.device?.tilt.isTowards(TILT_DIRECTION_ANY) ?? false;
  }

  getDistance(): number {
    // A reporter has to give a number, so here 0 may also mean that there is no sensor.
    return this.#link.device?.distance ?? 0;
  }

  getTilt({ TILT_DIRECTION_ANY }: BlockArguments): number {
    // Signed for a single side: 20 degrees to the right are -20 for "left", while "any" is never
    // below 0.
    return this.#link.device?.tilt.angle(TILT_DIRECTION_ANY) ?? 0;
  }

  dispose(): void {
    this.#link.dispose();
  }
}
