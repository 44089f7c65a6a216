import type { Runtime } from "../../engine/runtime.ts";
import { toNumber } from "../../util/cast.ts";
import { clamp } from "../../util/numbers.ts";

interface MotorState {
  /** From 0 to 100. */
  power: number;
  direction: 1 | -1;
  /** What has started it last; null while it stands still. */
  start: object | null;
  /** Something has changed since the device was told. */
  isNews: boolean;
  isBeingTold: boolean;
}

/** Sets a motor's speed, from -100 to 100; 0 stops it. */
type Turn = (motor: string, speed: number) => Promise<void> | undefined;

/** Directions in which a motor turns the other way round. */
const backwards: readonly unknown[] = ["counterclockwise", "that way"];

/** The motors of a device by their letters. They stop with the project, and with the connection. */
export class Motors {
  readonly #motors: Map<string, MotorState>;
  readonly #turn: Turn;

  constructor(runtime: Runtime, deviceId: string, letters: string, turn: Turn) {
    const atRest = { power: 100, direction: 1, start: null, isNews: false, isBeingTold: false } as const;
    this.#motors = new Map([...letters].map((letter) => [letter, { ...atRest }]));
    this.#turn = turn;
    runtime.on("PROJECT_STOP_ALL", () => this.stop("all"));
    runtime.on("PERIPHERAL_DISCONNECTED", ({ extensionId }) => {
      if (extensionId === deviceId) this.stop("all");
    });
  }

  /** "AB" means both, "all" every motor. */
  #chosen(choice: unknown): [string, MotorState][] {
    const letters = String(choice).toUpperCase();
    return [...this.#motors].filter(([letter]) => letters === "ALL" || letters.includes(letter));
  }

  #update(choice: unknown, change: (state: MotorState) => void): void {
    for (const [motor, state] of this.#chosen(choice)) {
      const wasRunning = state.start !== null;
      change(state);
      if (state.start || wasRunning) void this.#tell(motor, state);
    }
  }

  /** Scripts are faster than devices: what changes while one is being told, it learns afterwards, all at once. */
  async #tell(motor: string, state: MotorState): Promise<void> {
    state.isNews = true;
    if (state.isBeingTold) return;
    state.isBeingTold = true;
    while (state.isNews) {
      state.isNews = false;
      try {
        await this.#turn(motor, state.start ? state.power * state.direction : 0);
      } catch {
        // The connection tells itself when it is lost.
      }
    }
    state.isBeingTold = false;
  }

  start(choice: unknown, start = {}): void {
    this.#update(choice, (state) => {
      state.start = start;
    });
  }

  stop(choice: unknown): void {
    this.#update(choice, (state) => {
      state.start = null;
    });
  }

  /** A device turns its motors on when its connection has ended, unless it is told to stop before. */
  leave(device: { turn: Turn }): Promise<unknown> {
    const turning = [...this.#motors].filter(([, { start, isBeingTold }]) => start || isBeingTold);
    return Promise.all(turning.map(([motor]) => device.turn(motor, 0)));
  }

  /** Motors that something else has started meanwhile go on. */
  async startFor(choice: unknown, seconds: unknown): Promise<void> {
    const start = {};
    this.start(choice, start);
    await new Promise((resolve) => setTimeout(resolve, clamp(toNumber(seconds), 0, 60) * 1000));
    for (const [motor, state] of this.#chosen(choice)) if (state.start === start) this.stop(motor);
  }

  setPower(choice: unknown, power: unknown): void {
    this.#update(choice, (state) => {
      state.power = clamp(toNumber(power), 0, 100);
    });
  }

  setDirection(choice: unknown, direction: unknown): void {
    this.#update(choice, (state) => {
      if (direction === "reverse") state.direction = state.direction === 1 ? -1 : 1;
      else state.direction = backwards.includes(direction) ? -1 : 1;
    });
  }

  /** Of several motors the first one's. */
  powerOf(choice: unknown): number {
    return this.#chosen(choice)[0]?.[1].power ?? 0;
  }

  isReversed(choice: unknown): boolean {
    return this.#chosen(choice)[0]?.[1].direction === -1;
  }
}
