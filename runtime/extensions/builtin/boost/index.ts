/*
 * Offers blocks for a hub's motors, tilt, colour sensor and light. The link connects over
 * Bluetooth and creates the hub, which counts as ready once it listens. Motor blocks go through a
 * shared motors object, which reaches the hub by a callback; the other blocks ask the link's
 * current device directly and give a neutral result while there is none.
 */
import type { BlockArguments } from "../../../engine/plan.ts";
import type { Runtime } from "../../../engine/runtime.ts";
import { BluetoothAccess } from "../../../io/bluetooth.ts";
import { DeviceLink } from "../../../io/device-link.ts";
import { toRgbColorObject } from "../../../util/cast.ts";
import { describe } from "../describe.ts";
import { Motors } from "../motors.ts";
import { directionTexts } from "../tilt.ts";
import { Hub, hubRequest } from "./hub.ts";

/** Moves models of LEGO BOOST and reads their sensors. */
export class Boost {
  readonly #link;
  readonly #motors: Motors;

  constructor(runtime: Runtime) {
    // The link and the motors refer to each other only inside callbacks, so the link can be built
    // while `#motors` is still unset.
    this.#link = new DeviceLink(
      runtime,
      "boost",
      new BluetoothAccess(hubRequest),
      (connection) => new Hub(connection).begin(),
      (hub) => this.#motors.leave(hub),
    );
    // The device is looked up at each call, so a hub that connects later is used too; without one,
    // nothing is sent.
    this.#motors = new Motors(runtime, "boost", "ABCD", (motor, speed) => this.#link.device?.turn(motor, speed));
  }

  /**
   * The keys of `texts` match the method names below, and the words in brackets match the
   * arguments that those methods take apart, so a renaming has to be made in both places.
   */
  getInfo() {
    return describe("boost", {
      name: "BOOST",
      icon: "M4 9h16v9H4zM7 9V6h3v3M14 9V6h3v3",
      showStatusButton: true,
      texts: {
        motorOn: { id: "boost.motorOn", defaultMessage: "turn motor [BOOST_MOTOR_MENU] on" },
        motorOnFor: {
          id: "boost.motorOnFor",
          defaultMessage: "turn motor [BOOST_MOTOR_MENU] for [DURATION] seconds",
        },
        motorOff: { id: "boost.motorOff", defaultMessage: "turn motor [BOOST_MOTOR_MENU] off" },
        setMotorPower: { id: "boost.setMotorPower", defaultMessage: "set motor [BOOST_MOTOR_MENU] speed to [POWER] %" },
        setMotorDirection: {
          id: "boost.setMotorDirection",
          defaultMessage: "set motor [BOOST_MOTOR_MENU] direction [BOOST_DIRECTION_MENU]",
        },
        whenTilted: { id: "boost.whenTilted", defaultMessage: "when tilted [BOOST_TILT_MENU]" },
        getTilt: { id: "boost.getTilt", defaultMessage: "tilt angle [BOOST_TILT_MENU]" },
        getColor: { id: "boost.getColor", defaultMessage: "color" },
        setLight: { id: "boost.setLight", defaultMessage: "set light color to [COLOR]" },
      },
      menuTexts: {
        BOOST_MOTOR_MENU: { AB: "A+B" },
        BOOST_TILT_MENU: directionTexts,
        BOOST_DIRECTION_MENU: {
          clockwise: { id: "boost.clockwise", defaultMessage: "clockwise" },
          counterclockwise: { id: "boost.counterclockwise", defaultMessage: "counterclockwise" },
          reverse: { id: "boost.reverse", defaultMessage: "reverse" },
        },
      },
    });
  }

  /**
   * The menu's value may be the pair AB, while the hub's `turn` looks up single letters; the pair
   * has to be split on the way.
   */
  motorOn({ BOOST_MOTOR_MENU }: BlockArguments): void {
    this.#motors.start(BOOST_MOTOR_MENU);
  }

  motorOnFor({ BOOST_MOTOR_MENU, DURATION }: BlockArguments): Promise<void> {
    return this.#motors.startFor(BOOST_MOTOR_MENU, DURATION);
  }

  motorOff({ BOOST_MOTOR_MENU }: BlockArguments): void {
    this.#motors.stop(BOOST_MOTOR_MENU);
  }

  setMotorPower({ BOOST_MOTOR_MENU, POWER }: BlockArguments): void {
    this.#motors.setPower(BOOST_MOTOR_MENU, POWER);
  }

  setMotorDirection({ BOOST_MOTOR_MENU, BOOST_DIRECTION_MENU }: BlockArguments): void {
    this.#motors.setDirection(BOOST_MOTOR_MENU, BOOST_DIRECTION_MENU);
  }

  /**
   * Without a device the answer is false, so the condition does not hold.
   */
  whenTilted({ BOOST_TILT_MENU }: BlockArguments): boolean {
    return this.#link.device?.tilt.isTowards(BOOST_TILT_MENU) ?? false;
  }

  getTilt({ BOOST_TILT_MENU }: BlockArguments): number {
    return this.#link.device?.tilt.angle(BOOST_TILT_MENU) ?? 0;
  }

  /**
   * The empty text can mean no device, no reading yet, or a number without a name: 1 is not in the
   * hub's table, for example.
   */
  getColor(): string {
    return this.#link.device?.colour ?? "";
  }

  /** Ends when the hub has got it: scripts that do nothing else would be faster than it. */
  setLight({ COLOR }: BlockArguments): Promise<void> | undefined {
    // The colour is split into its three parts even without a device; then the result is undefined
    // and there is nothing to wait for.
    const { r, g, b } = toRgbColorObject(COLOR);
    return this.#link.device?.setLight(r, g, b);
  }

  /**
   * The motors are not addressed here; the link holds the callback that tells them when a hub
   * leaves.
   */
  dispose(): void {
    this.#link.dispose();
  }
}
