import { Tilt, tiltOf } from "../tilt.ts";

type Vector = readonly [x: number, y: number, z: number];

/** The earth's pull, in m/s². */
const PULL = 9.8;

/** So many accelerations, of about half a second, tell how the sensor is being moved. */
const MEMORY = 10;
/** With so many of them below `WEIGHTLESS` it falls. Who shakes it passes there too, but doesn't stay. */
const FALL = 3;
const WEIGHTLESS = 3;
const SWING = 2 * PULL;
/** Who shakes the sensor changes its acceleration by as much several times. */
const JERK = 10;
const JERKS = 4;

/** In newtons. */
const PUSH = 5;
const RELEASE = 2;

const difference = (a: Vector, b: Vector) => Math.hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]);

/** What the sensor has reported last. All that counts as an event lasts until it is clearly over. */
export class Readings {
  /** In newtons; a pull is positive. */
  force = 0;
  /** In degrees a second. */
  rotation = 0;
  readonly tilt = new Tilt();
  isPulled = false;
  isPushed = false;
  isShaken = false;
  isFalling = false;
  /** It falls after a swing. */
  isThrown = false;
  #recent: Vector[] = [];

  setForce(force: number): void {
    this.force = force;
    this.isPulled = force >= (this.isPulled ? RELEASE : PUSH);
    this.isPushed = -force >= (this.isPushed ? RELEASE : PUSH);
  }

  /** In m/s². Lying with its face up, the sensor shows the earth's pull as a positive z. */
  setAcceleration(acceleration: Vector): void {
    this.#recent = [...this.#recent, acceleration].slice(-MEMORY);
    const recent = this.#recent;
    const jerks = recent.filter((each, i) => i > 0 && difference(each, recent[i - 1]!) > JERK).length;
    this.isShaken = jerks >= (this.isShaken ? 1 : JERKS);

    const pulls = recent.map((each) => Math.hypot(...each));
    const isFalling = this.isFalling
      ? pulls.at(-1)! < 2 * WEIGHTLESS
      : pulls.length >= FALL && pulls.slice(-FALL).every((pull) => pull < WEIGHTLESS);
    if (isFalling !== this.isFalling) this.isThrown = isFalling && pulls.some((pull) => pull > SWING);
    // Its landing is neither a swing nor the beginning of a shake.
    if (this.isFalling && !isFalling) this.#recent = [];
    this.isFalling = isFalling;

    // In motion the acceleration does not tell where down is.
    if (Math.abs(pulls.at(-1)! - PULL) < 2) this.tilt.set(-tiltOf(acceleration, 0), -tiltOf(acceleration, 1));
  }
}
