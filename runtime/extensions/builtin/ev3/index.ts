/*
 * Turns the blocks for an EV3 brick into motor commands and sensor readings over a serial port. A
 * device link holds the connected brick, and the shared motor logic decides when a motor gets
 * which speed and sends it through that link. Sensor blocks don't ask the brick themselves: once
 * connected, it is polled in the background, and they return the newest values it has stored.
 * Without a brick they give 0 or false.
 */
import type { BlockArguments } from "../../../engine/plan.ts";
import type { Runtime } from "../../../engine/runtime.ts";
import { DeviceLink } from "../../../io/device-link.ts";
import { SerialAccess, type SerialConnection } from "../../../io/serial.ts";
import { toNumber } from "../../../util/cast.ts";
import { clamp } from "../../../util/numbers.ts";
import { holds } from "../comparisons.ts";
import { describe } from "../describe.ts";
import { Motors } from "../motors.ts";
import { Brick } from "./brick.ts";

/** Moves robots of LEGO MINDSTORMS EV3 and reads their sensors. */
export class Ev3 {
  readonly #link: DeviceLink<SerialConnection, Brick>;
  readonly #motors: Motors;

  constructor(runtime: Runtime) {
    // Runs at connecting, long after the constructor, so it may use the link that is assigned
    // below. The first round of sensor questions must be answered before the brick is handed over,
    // which a device of another kind would not do.
    const begin = async (connection: SerialConnection) => {
      const brick = await new Brick(connection).begin();
      // Once the link counts as connected.
      setTimeout(() => void brick.follow(() => this.#link.device === brick));
      return brick;
    };
    this.#link = new DeviceLink(runtime, "ev3", new SerialAccess("EV3"), begin, (brick) => this.#motors.leave(brick));
    // Looks the brick up at each call, so speeds reach the one connected now, and go nowhere if
    // there is none.
    this.#motors = new Motors(runtime, "ev3", "ABCD", (motor, speed) => this.#link.device?.turn(motor, speed));
  }

  getInfo() {
    return describe("ev3", {
      name: "LEGO EV3",
      icon: "M6 3h12v18H6zM9 6h6v5H9zM12 15h.01M9 17h.01M15 17h.01",
      showStatusButton: true,
      texts: {
        motorOn: { id: "ev3.motorOn", defaultMessage: "turn motor [MOTOR_MENU] on" },
        motorOnFor: { id: "ev3.motorOnFor", defaultMessage: "turn motor [MOTOR_MENU] for [DURATION] seconds" },
        motorStop: { id: "ev3.motorStop", defaultMessage: "stop motor [MOTOR_MENU]" },
        motorSetPower: { id: "ev3.motorSetPower", defaultMessage: "set motor [MOTOR_MENU] power to [POWER] %" },
        motorSetDirection: {
          id: "ev3.motorSetDirection",
          defaultMessage: "set motor [MOTOR_MENU] direction [DIRECTION_MENU]",
        },
        getMotorPosition: { id: "ev3.getMotorPosition", defaultMessage: "position of motor [MOTOR_MENU]" },
        whenDistance: { id: "ev3.whenDistance", defaultMessage: "when distance [OP] [DISTANCE]" },
        whenBrightness: { id: "ev3.whenBrightness", defaultMessage: "when brightness [OP] [BRIGHTNESS]" },
        getDistance: { id: "ev3.getDistance", defaultMessage: "distance" },
        getBrightness: { id: "ev3.getBrightness", defaultMessage: "brightness" },
        beep: { id: "ev3.beep", defaultMessage: "beep note [NOTE] for [DURATION] secs" },
      },
      menuTexts: {
        MOTOR_MENU: { all: { id: "ev3.all", defaultMessage: "all" } },
        DIRECTION_MENU: {
          clockwise: { id: "ev3.clockwise", defaultMessage: "clockwise" },
          counterclockwise: { id: "ev3.counterclockwise", defaultMessage: "counterclockwise" },
          reverse: { id: "ev3.reverse", defaultMessage: "reverse" },
        },
      },
    });
  }

  motorOn({ MOTOR_MENU }: BlockArguments): void {
    this.#motors.start(MOTOR_MENU);
  }

  motorOnFor({ DURATION, MOTOR_MENU }: BlockArguments): Promise<void> {
    return this.#motors.startFor(MOTOR_MENU, DURATION);
  }

  motorStop({ MOTOR_MENU }: BlockArguments): void {
    this.#motors.stop(MOTOR_MENU);
  }

  motorSetPower({ MOTOR_MENU, POWER }: BlockArguments): void {
    this.#motors.setPower(MOTOR_MENU, POWER);
  }

  motorSetDirection({ DIRECTION_MENU, MOTOR_MENU }: BlockArguments): void {
    this.#motors.setDirection(MOTOR_MENU, DIRECTION_MENU);
  }

  getMotorPosition({ MOTOR_MENU }: BlockArguments): number {
    // Positions are kept for A to D, so "all" gives 0.
    return this.#link.device?.positions[String(MOTOR_MENU)] ?? 0;
  }

  whenDistance({ DISTANCE, OP }: BlockArguments): boolean {
    // Without the check, the 0 of a missing brick would make "distance < 20" true.
    return this.#link.isConnected() && holds(this.getDistance(), OP, DISTANCE);
  }

  whenBrightness({ BRIGHTNESS, OP }: BlockArguments): boolean {
    return this.#link.isConnected() && holds(this.getBrightness(), OP, BRIGHTNESS);
  }

  getDistance(): number {
    // The hat compares this rounded number as well: 19.6 counts as 20, so "< 20" doesn't hold.
    return Math.round(this.#link.device?.distance ?? 0);
  }

  getBrightness(): number {
    return Math.round(this.#link.device?.brightness ?? 0);
  }

  async beep({ DURATION, NOTE }: BlockArguments): Promise<void> {
    // At most 60 seconds, which is 60000 milliseconds and still fits the 16 bits that the brick's
    // command has for it.
    const milliseconds = clamp(toNumber(DURATION), 0, 60) * 1000;
    // Notes count in half tones; 69 is the A of 440 hertz.
    const frequency = clamp(Math.round(440 * 2 ** ((toNumber(NOTE) - 69) / 12)), 250, 10_000);
    // Low notes are raised to 250 hertz: note 57 would be 220.
    this.#link.device?.beep(frequency, milliseconds);
    // The command doesn't wait for the tone, so the block does, and for the same time if no brick
    // is connected.
    await new Promise((resolve) => setTimeout(resolve, milliseconds));
  }

  dispose(): void {
    this.#link.dispose();
  }
}
