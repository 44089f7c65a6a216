/*
 * Answers the blocks for a force and acceleration sensor from the latest readings of the connected
 * device. A link finds the sensor over Bluetooth and starts it, and the sensor object then serves
 * as the source of the readings. Gesture blocks go through one table of conditions, while the
 * others read a value directly. When no device is connected, numbers are 0 and conditions false,
 * so no block has to wait or fail.
 */
import type { BlockArguments } from "../../../engine/plan.ts";
import type { Runtime } from "../../../engine/runtime.ts";
import { BluetoothAccess } from "../../../io/bluetooth.ts";
import { DeviceLink } from "../../../io/device-link.ts";
import { describe } from "../describe.ts";
import { directionTexts } from "../tilt.ts";
import type { Readings } from "./readings.ts";
import { Sensor, sensorRequest } from "./sensor.ts";

/**
 * Conditions by the values of the gesture menus. A new entry also needs a menu value in the block
 * catalogue to be offered to users.
 */
const gestures: Readonly<Record<string, (readings: Readings) => boolean>> = {
  shaken: ({ isShaken }) => isShaken,
  thrown: ({ isThrown }) => isThrown,
  pushed: ({ isPushed }) => isPushed,
  pulled: ({ isPulled }) => isPulled,
  freefall: ({ isFalling }) => isFalling,
  tilted: ({ tilt }) => tilt.isTowards("any"),
};

/**
 * Shared by both menus below, so that they show the same wording.
 */
const pushed = { id: "gdxfor.pushed", defaultMessage: "pushed" };
const pulled = { id: "gdxfor.pulled", defaultMessage: "pulled" };

/** Reads a Go Direct Force & Acceleration sensor. */
export class ForceAndAcceleration {
  readonly #link;

  constructor(runtime: Runtime) {
    this.#link = new DeviceLink(runtime, "gdxfor", new BluetoothAccess(sensorRequest), (connection) =>
      new Sensor(connection).begin(),
    );
  }

  getInfo() {
    // The menu texts go by the menu's field name, such as gestureOptions, not by the argument
    // GESTURE_OPTIONS. Under a wrong key the menu would show the bare values.
    return describe("gdxfor", {
      name: "Go Direct",
      icon: "M5 3v16h16M5 19l6-6M2 6l3-3l3 3M18 16l3 3l-3 3",
      showStatusButton: true,
      texts: {
        whenGesture: { id: "gdxfor.whenGesture", defaultMessage: "when [GESTURE_OPTIONS]" },
        whenForcePushedOrPulled: {
          id: "gdxfor.whenForcePushedOrPulled",
          defaultMessage: "when force sensor [PUSH_PULL_OPTIONS]",
        },
        whenTilt: { id: "gdxfor.whenTilt", defaultMessage: "when tilted [TILT]" },
        getForce: { id: "gdxfor.getForce", defaultMessage: "force" },
        getTilt: { id: "gdxfor.getTilt", defaultMessage: "tilt angle [TILT]" },
        getRotation: { id: "gdxfor.getRotation", defaultMessage: "spin speed" },
        isTilted: { id: "gdxfor.isTilted", defaultMessage: "tilted?" },
        isFreeFall: { id: "gdxfor.isFreeFall", defaultMessage: "falling?" },
      },
      menuTexts: {
        gestureOptions: {
          shaken: { id: "gdxfor.shaken", defaultMessage: "shaken" },
          thrown: { id: "gdxfor.thrown", defaultMessage: "thrown" },
          pushed,
          pulled,
          freefall: { id: "gdxfor.freefall", defaultMessage: "falling freely" },
          tilted: { id: "gdxfor.tilted", defaultMessage: "tilted" },
        },
        pushPullOptions: { pushed, pulled },
        TILT: directionTexts,
      },
    });
  }

  /**
   * The name comes from a block and can be any text. Asking for own keys keeps names such as
   * "toString", which every object inherits, from being called as conditions.
   */
  #is(gesture: unknown): boolean {
    const name = String(gesture);
    const readings = this.#link.device;
    return readings !== null && Object.hasOwn(gestures, name) && gestures[name]!(readings);
  }

  whenGesture({ GESTURE_OPTIONS }: BlockArguments): boolean {
    return this.#is(GESTURE_OPTIONS);
  }

  whenForcePushedOrPulled({ PUSH_PULL_OPTIONS }: BlockArguments): boolean {
    return this.#is(PUSH_PULL_OPTIONS);
  }

  whenTilt({ TILT }: BlockArguments): boolean {
    return this.#link.device?.tilt.isTowards(TILT) ?? false;
  }

  /** To a tenth of a newton. */
  getForce(): number {
    // -7.26 becomes -72.6, is rounded to -73 and gives -7.3.
    return Math.round((this.#link.device?.force ?? 0) * 10) / 10;
  }

  getTilt({ TILT }: BlockArguments): number {
    return this.#link.device?.tilt.angle(TILT) ?? 0;
  }

  getRotation(): number {
    return Math.round(this.#link.device?.rotation ?? 0);
  }

  /**
   * Uses the gesture's condition, so this block and "when tilted" in the gesture menu agree.
   */
  isTilted(): boolean {
    return this.#is("tilted");
  }

  isFreeFall(): boolean {
    return this.#is("freefall");
  }

  dispose(): void {
    this.#link.dispose();
  }
}
