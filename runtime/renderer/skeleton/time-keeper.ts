/** After a hidden or frozen page, a long gap must not count as a frame. In milliseconds. */
const LONGEST_FRAME = 100;

/** Measures the time between pictures. */
export class TimeKeeper {
  /** Seconds between the last two frames. */
  delta = 0;
  /** How many there have been. */
  frame = 0;
  #last = performance.now();

  update(): void {
    const now = performance.now();
    this.delta = Math.min(now - this.#last, LONGEST_FRAME) / 1000;
    this.#last = now;
    this.frame++;
  }

  /** What passes until the next frame counts from now on. */
  restart(): void {
    this.#last = performance.now();
  }
}
