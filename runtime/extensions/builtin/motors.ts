import type { Runtime } from "../../engine/runtime.ts";
import { toNumber } from "../../util/cast.ts";
import { clamp } from "../../util/numbers.ts";

interface MotorState {
  /** From 0 to 100. */
  power: number;
  direction: 1 | -1;
  isRunning: boolean;
}

/** The motors of a device by their letters. They stop with the project. */
export class Motors {
  readonly #motors: Map<string, MotorState>;
  /** Sets a motor's speed, from -100 to 100; 0 stops it. */
  readonly #turn: (motor: string, speed: number) => void;

  constructor(runtime: Runtime, letters: string, turn: (motor: string, speed: number) => void) {
    this.#motors = new Map([...letters].map((letter) => [letter, { power: 100, direction: 1, isRunning: false }]));
    this.#turn = turn;
    runtime.on("PROJECT_STOP_ALL", () => this.stop("all"));
  }

  /** "AB" means both, "all" every motor. */
  #chosen(choice: unknown): [string, MotorState][] {
    const letters = String(choice).toUpperCase();
    return [...this.#motors].filter(([letter]) => letters === "ALL" || letters.includes(letter));
  }

  #update(choice: unknown, change: (state: MotorState) => void): void {
    for (const [motor, state] of this.#chosen(choice)) {
      const wasRunning = state.isRunning;
      change(state);
      if (state.isRunning) this.#turn(motor, state.power * state.direction);
      else if (wasRunning) this.#turn(motor, 0);
    }
  }

  start(choice: unknown): void {
    this.#update(choice, (state) => {
      state.isRunning = true;
    });
  }

  stop(choice: unknown): void {
    this.#update(choice, (state) => {
      state.isRunning = false;
    });
  }

  async startFor(choice: unknown, seconds: unknown): Promise<void> {
    this.start(choice);
    await new Promise((resolve) => setTimeout(resolve, clamp(toNumber(seconds), 0, 60) * 1000));
    this.stop(choice);
  }

  setPower(choice: unknown, power: unknown): void {
    this.#update(choice, (state) => {
      state.power = clamp(toNumber(power), 0, 100);
    });
  }

  setDirection(choice: unknown, direction: unknown): void {
    this.#update(choice, (state) => {
      if (direction === "reverse") state.direction = state.direction === 1 ? -1 : 1;
      else state.direction = direction === "counterclockwise" ? -1 : 1;
    });
  }
}
